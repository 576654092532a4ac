/** "never_ask_again": the system doesn't ask any more; only its settings page can grant it. */
export type PermissionAnswer = "granted" | "denied" | "never_ask_again"

export type Permission = {
  isGranted(): Promise<boolean>
  /** Asks the representative, unless it is granted already. */
  ask(): Promise<PermissionAnswer>
}

export type Permissions = {
  camera: Permission
  /** Finding printers and talking to them. */
  bluetooth: Permission
  /** Writing to the storage that all applications share. */
  storage: Permission
}
