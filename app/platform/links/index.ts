import { Linking, Platform } from "react-native"
import { env } from "../../env"
import { a2e } from "../../utils/money"
import { development } from "../development"

type Position = { latitude: number; longitude: number }

const open = async (address: string) => {
  development.note("link", address)
  try {
    await Linking.openURL(address)
    return true
  } catch {
    return false
  }
}

/**
 * Opens the dialler with the number, in Western digits. Characters such as "*" and "#" are left out: the
 * dialler could run them as a command.
 */
const dial = async (number: string) => {
  const digits = a2e(number).replace(/[^0-9+,]/g, "")
  return digits !== "" && open(`tel:${digits}`)
}

/** Opens other applications. Each function answers whether something opened. */
export const links = {
  /** For addresses from data too: only the web, telephone numbers and maps open, nothing that acts on the phone. */
  async open(address: string) {
    if (/^tel:/i.test(address)) return dial(address.slice(4))
    return /^(https?|geo|maps):/i.test(address) && open(address)
  },
  dial,

  /** Driving directions. Without a start, they begin where the phone is. */
  directions(destination: Position, start?: Position) {
    const point = ({ latitude, longitude }: Position) => `${latitude},${longitude}`
    const query = new URLSearchParams({ api: "1", travelmode: "driving", destination: point(destination) })
    if (start) query.set("origin", point(start))
    return open(`https://www.google.com/maps/dir/?${query}`)
  },

  storePage: Platform.OS === "ios" ? env.APP_STORE_URL : env.PLAY_STORE_URL,

  /** The application's own page of the system settings. A browser has none. */
  async appSettings() {
    development.note("system settings", null)
    if (Platform.OS === "web") return false
    return Linking.openSettings().then(
      () => true,
      () => false,
    )
  },
}
