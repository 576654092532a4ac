export type LocalNotification = {
  /** A new one with the same identifier takes the place of the old. */
  identifier?: string
  title: string
  body: string
}

/** Notifications that the application posts itself. */
export type Notifications = {
  /** They all come on one channel, with sound and vibration. It has to be there before the first is posted. */
  createChannel(): Promise<void>
  /** Shows also while the application is open. */
  post(notification: LocalNotification): Promise<void>
  removeDelivered(): Promise<void>
}
