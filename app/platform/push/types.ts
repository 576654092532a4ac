/** What a push notification carries besides its text. */
export type PushData = Readonly<Record<string, unknown>>

/** Push notifications from the back office. Without an application id the service stays off. */
export type Push = {
  start(appId: string): void
  /** Reports each notification that the representative taps, also the one that started the application. */
  onOpened(listener: (data: PushData) => void): () => void
  /** From now on, notifications for this account come to this phone. */
  signIn(accountId: string): void
  signOut(): void
}
