import { keptWithVisit } from "./kept-with-visit"

type Row = { readonly _id: string }

/**
 * Keeps the rows of a screen while the representative fills them, so that they survive the end of the application.
 * Leaving the screen discards them. Call it when the store is created.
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
    /** The given rows, with the values that were typed before the application ended or Android closed its window. */
    filled: (rows: readonly Filled[]) =>
      rows.map((row) => ({ ...row, ...[...read(), ...before].find(({ _id }) => _id === row._id) })),
    forget() {
      before = []
    },
  }
}
