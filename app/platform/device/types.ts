export type Device = {
  /** "android", "ios" or "web". */
  platform: string
  /** Version and build of the installed application, such as "1.4.0.412". */
  readableVersion: string
  buildNumber: string
  brand: string
  manufacturer: string
  model: string
  systemName: string
  systemVersion: string
  /** The kind of hardware; the same for all phones of a model. */
  deviceId: string
  hasNotch: boolean
  isEmulator: boolean
  /** The name of the phone's time zone, such as "Asia/Amman"; it may change while the application runs. */
  timeZone(): string
  /** Stays the same until the phone is reset, or the browser's storage is emptied. */
  uniqueId(): Promise<string>
  /** From 0 to 1, or -1 where the device doesn't tell. */
  batteryLevel(): Promise<number>
}
