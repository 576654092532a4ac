import { Platform } from "react-native"

declare global {
  /**
   * Settings that come with the page or the test instead of the build, so that one development build can talk to
   * any stand-in back office. A production build ignores them.
   */
  var orvantaSettings: { backOffice?: string } | undefined
}

/** "PROD" in a production build, "DEV" in every other. */
const mode = process.env.EXPO_PUBLIC_ORVANTA_MODE === "PROD" ? "PROD" : "DEV"

/**
 * The developer's machine, as the application reaches it: an Android emulator has its own address for it, and
 * a page is loaded from it.
 */
const thisMachine = Platform.select({
  android: "10.0.2.2",
  web: globalThis.location?.hostname,
  default: "localhost",
})
const port = process.env.EXPO_PUBLIC_ORVANTA_BACK_OFFICE_PORT || "4600"

/**
 * An address of the stand-in back office, which serves all base addresses of the real one under a single
 * host. A production build has no default for it: the answer is empty unless a variable names one.
 */
const standIn = (path: string) => {
  const isDevelopment = mode === "DEV"
  const address =
    (isDevelopment && globalThis.orvantaSettings?.backOffice) ||
    process.env.EXPO_PUBLIC_ORVANTA_BACK_OFFICE ||
    (isDevelopment && `http://${thisMachine}:${port}`)
  return address ? address + path : ""
}

/**
 * The settings of this build. Every one has a variable of its own, and a default for development; a service without
 * an address or key stays off. The variables are written out because the bundler replaces them by their whole name.
 */
export const env = {
  mode,
  /** Whether this is the stand-in back office: only there may a secret be sent unencrypted. */
  isStandIn: (address: string) => mode === "DEV" && !!standIn("/") && `${address}/`.startsWith(standIn("/")),

  /** Whether the stand-in answers, and not a back office that a company writes and tries with this build. */
  get isBesideStandIn() {
    const isNamed = !globalThis.orvantaSettings?.backOffice && !!process.env.EXPO_PUBLIC_ORVANTA_BACK_OFFICE
    return !isNamed && env.isStandIn(env.API_URL)
  },

  // Bases without a trailing slash: callers append paths that begin with "/".
  get API_URL() {
    return process.env.EXPO_PUBLIC_ORVANTA_API_URL || standIn("/main")
  },
  get VURODEZI_URL() {
    return process.env.EXPO_PUBLIC_ORVANTA_SALES_URL || standIn("/sales")
  },
  get SSO_URL() {
    return process.env.EXPO_PUBLIC_ORVANTA_SSO_URL || standIn("/sso")
  },
  get MEDIA_URL() {
    return process.env.EXPO_PUBLIC_ORVANTA_MEDIA_URL || standIn("/media")
  },
  get LIVE_URL() {
    return process.env.EXPO_PUBLIC_ORVANTA_LIVE_URL || standIn("/live")
  },
  get PAGES_URL() {
    return process.env.EXPO_PUBLIC_ORVANTA_PAGES_URL || standIn("/pages")
  },

  /** Device-synced data: our own protocol over a WebSocket. */
  get DEVICE_SYNC_URL() {
    return process.env.EXPO_PUBLIC_ORVANTA_DEVICE_SYNC_URL || standIn("/sync").replace(/^http/, "ws")
  },
  APP_ID: process.env.EXPO_PUBLIC_ORVANTA_APP_ID || "orvanta-dev",
  APP_NAME: process.env.EXPO_PUBLIC_ORVANTA_APP_NAME || "orvanta",

  /** Answers a GET with status 204 while the internet is reachable. */
  get REACHABILITY_URL() {
    return process.env.EXPO_PUBLIC_ORVANTA_REACHABILITY_URL || standIn("/generate_204")
  },
  /** Turns coordinates into addresses; takes `latlng`, `key` and `language`. */
  get GEOCODING_URL() {
    return process.env.EXPO_PUBLIC_ORVANTA_GEOCODING_URL || standIn("/geocode/json")
  },
  GEOCODING_KEY: process.env.EXPO_PUBLIC_ORVANTA_GEOCODING_KEY || "development",
  /**
   * The streets of the maps: a style in the MapLibre format. An empty text leaves the maps plain. "{token}" in it, and
   * in the style itself, stands for the access token.
   */
  get MAP_STYLE_URL() {
    return process.env.EXPO_PUBLIC_ORVANTA_MAP_STYLE_URL ?? standIn("/map/style.json")
  },
  MAP_TOKEN: process.env.EXPO_PUBLIC_ORVANTA_MAP_TOKEN || "",
  /** A map's search page, which takes a position as `q`. */
  MAP_SEARCH_URL: process.env.EXPO_PUBLIC_ORVANTA_MAP_SEARCH_URL || "https://www.google.com/maps",
  /** A picture service that answers with a picture of the size in its path, such as "/390x844". */
  get PLACEHOLDER_IMAGE_URL() {
    return process.env.EXPO_PUBLIC_ORVANTA_PLACEHOLDER_IMAGE_URL || standIn("/media/placeholder")
  },

  /** The picture behind the logo of the sign-in screen. */
  SIGN_IN_IMAGE_URL: process.env.EXPO_PUBLIC_ORVANTA_SIGN_IN_IMAGE_URL || "",

  /** The namespace of pictures of shelves; that of the account when left out. */
  STORE_CHECK_NAMESPACE: process.env.EXPO_PUBLIC_ORVANTA_STORE_CHECK_NAMESPACE || "",

  PLAY_STORE_URL:
    process.env.EXPO_PUBLIC_ORVANTA_PLAY_STORE_URL ||
    "https://play.google.com/store/apps/details?id=app.orvanta",
  APP_STORE_URL: process.env.EXPO_PUBLIC_ORVANTA_APP_STORE_URL || "https://apps.apple.com/app/orvanta",

  CRASH_REPORTER_DSN: process.env.EXPO_PUBLIC_ORVANTA_CRASH_REPORTER_DSN || "",
  SUPPORT_CHAT_URL: process.env.EXPO_PUBLIC_ORVANTA_SUPPORT_CHAT_URL || "",
}
