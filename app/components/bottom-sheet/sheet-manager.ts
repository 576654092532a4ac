export type SheetHandle = {
  show(): void
  /** Completes once the sheet has gone from the screen. */
  hide(): Promise<void>
  /** Opens or closes the sheet; without a value it does whichever is due. */
  setModalVisible(visible?: boolean): void
}

type MountedSheet = { id: string; sheet: SheetHandle; isOpen: () => boolean }

/** Every mounted sheet, the topmost last. */
const mounted: MountedSheet[] = []

/** Puts a sheet on top; gives back what takes it away again. */
export const mountSheet = (entry: MountedSheet) => {
  mounted.push(entry)
  return () => void mounted.splice(mounted.indexOf(entry), 1)
}

/** Opens and closes, from anywhere, the sheet that carries an id. Of several, the topmost is meant. */
export const SheetManager = {
  show: (id: string) => mounted.findLast((entry) => entry.id === id)?.sheet.show(),
  /** Wait for it before opening something else, such as the camera or a file picker. */
  hide: async (id: string) => mounted.findLast((entry) => entry.id === id && entry.isOpen())?.sheet.hide(),
}
