/** How the phone's clock is set. Undefined where the platform doesn't tell; a question that fails rejects. */
export type ClockSettings = {
  isTimeAutomatic(): Promise<boolean | undefined>
  isAutomaticTimeZone(): Promise<boolean | undefined>
}
