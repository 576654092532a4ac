export type SheetHandle = {
  show(): void
  /** Completes once the sheet has gone from the screen. */
  hide(): Promise<void>
  /** Opens or closes the sheet. Without a value, it toggles. */
  setModalVisible(visible?: boolean): void
}

type MountedSheet = { id: string; sheet: SheetHandle; isOpen: () => boolean }

/** Every mounted sheet, the topmost last. */
const mounted: MountedSheet[] = []

/** Registers a sheet as the topmost. Answers a function that removes it. */
export const mountSheet = (entry: MountedSheet) => {
  mounted.push(entry)
  return () => void mounted.splice(mounted.indexOf(entry), 1)
}

/** Opens and closes a sheet by its id, from anywhere. If several sheets have the id, the topmost is used. */
export const SheetManager = {
  show: (id: string) => mounted.findLast((entry) => entry.id === id)?.sheet.show(),
  /** Wait for it before opening something else, such as the camera or a file picker. */
  hide: async (id: string) => mounted.findLast((entry) => entry.id === id && entry.isOpen())?.sheet.hide(),
}
