export type DownloadOptions = {
  /** A folder inside the documents folder; it is made when it is missing. */
  folder?: string
  /** Called with the received part, from 0 to 1, where the sender tells the size. */
  onProgress?: (ratio: number) => void
}

/** Files of the application's own. Paths and "file://" addresses are both taken; a path is given back. */
export type Files = {
  /** The private documents folder, without a slash at its end. */
  documents: string
  /** The folder that all applications share, where the platform has one. */
  sharedStorage: string | null
  /** Both fail when the file can't be read. */
  readAsBytes(path: string): Promise<Uint8Array<ArrayBuffer>>
  readAsBase64(path: string): Promise<string>
  /**
   * Downloads a file into the documents folder, in place of an earlier copy, and answers its path. The name
   * may come from anywhere: characters with a meaning in paths are replaced. After a failure, the earlier
   * copy is still whole.
   */
  download(address: string, name: string, options?: DownloadOptions): Promise<string>
  /** Moves a file into a folder of the documents folder, and answers its path. */
  move(path: string, name: string, folder: string): Promise<string>
  /** The names of the files in a folder of the documents folder. There may be no such folder yet. */
  list(folder: string): Promise<string[]>
  /** The address under which a view shows a picture. A browser has to fetch the file first. */
  toShow(path: string): string | Promise<string>
  /** Makes a folder inside the documents folder; one that exists is left as it is. */
  createFolder(name: string): Promise<void>
  /** Deletes a file, or a folder with all it holds. False when there was none. */
  delete(path: string): Promise<boolean>
  /** Deletes what the system and its cameras, editors and pickers left in the cache folder; tries every file. */
  clearCache(): Promise<void>
  /** Shows the file in another application; fails when there is none for it. */
  open(path: string): Promise<void>
}
