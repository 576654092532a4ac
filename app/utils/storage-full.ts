/** Whether a failure means that the storage is full. SQLite, phones and browsers word it differently. */
export const isStorageFull = (message: string) =>
  /disk is full|full disk|no space left|out of space|quota ?(has been )?exceeded/i.test(message)
