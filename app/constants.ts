export const constants = {
  /** The "all" choice of filters and pickers. */
  ALL: "ALL",
  versionName: "Autumn I",
  /** Counts the over-the-air updates of a release. Appended to each version number that is shown or sent. */
  expoVersion: 0,
  /** The application's id at the push service. Without it, push stays off. */
  ONE_SIGNAL_ID: process.env.EXPO_PUBLIC_ORVANTA_ONE_SIGNAL_ID || "",
} as const

/** Where the navigator's state is kept between two starts. */
export const NAVIGATION_PERSISTENCE_KEY = "NAVIGATION_STATE"
