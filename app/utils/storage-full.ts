/** Whether a failure says that the phone has no room left. SQLite, phones and browsers each word it in their own way. */
export const isStorageFull = (message: string) =>
  /disk is full|full disk|no space left|out of space|quota ?(has been )?exceeded/i.test(message)
