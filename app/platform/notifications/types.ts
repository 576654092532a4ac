export type LocalNotification = {
  /** A new one with the same identifier takes the place of the old. */
  identifier?: string
  title: string
  body: string
  /** The text of a button that opens the application, as a touch of the notification does. */
  action?: string
}

/** Notifications that the application posts itself. */
export type Notifications = {
  /** They all come on one channel, with sound and vibration. It has to be there before the first is posted. */
  createChannel(): Promise<void>
  /** Asks for the permission to show any, once. The answer also holds for push notifications. */
  askPermission(): Promise<boolean>
  /** Shows also while the application is open. */
  post(notification: LocalNotification): Promise<void>
  removeDelivered(): Promise<void>
}
