export type Locale = {
  /** Whether this run is laid out from right to left; the same from start to end. */
  readonly isRTL: boolean
  /** The first of the device's languages that is among those offered. */
  bestLanguage<Language extends string>(offered: readonly Language[]): Language | undefined
  /** Lays the application out from right to left, or not, from the next start on. */
  forceRTL(isRTL: boolean): void
}
