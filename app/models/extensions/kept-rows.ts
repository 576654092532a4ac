import { keptWithVisit } from "./kept-with-visit"

type Row = { readonly _id: string }

/**
 * Keeps the rows of a screen while somebody fills them, so that they outlast the end of the application. Who leaves the screen
 * himself begins anew. To be called when a store is created.
 */
export const keptRows = <Filled extends Row>(
  self: Parameters<typeof keptWithVisit>[0],
  kind: "shelfShares" | "secondaryDisplays" | "checkOutDisplays",
  read: () => readonly Filled[],
) => {
  let before: readonly Filled[] = []
  keptWithVisit(self, kind, {
    read: () => (read().length > 0 ? read() : undefined),
    takeUp: (rows = []) => {
      before = rows as readonly Filled[]
    },
    isTyped: true,
  })
  return {
    /** Fresh rows, with what was typed into them before the application ended, or Android took its window away. */
    filled: (rows: readonly Filled[]) =>
      rows.map((row) => ({ ...row, ...[...read(), ...before].find(({ _id }) => _id === row._id) })),
    forget() {
      before = []
    },
  }
}
