import type { InitialState, NavigationState } from "@react-navigation/native"
import { NAVIGATION_PERSISTENCE_KEY } from "../constants"
import { storage } from "../platform/storage"
import { isEntry } from "./representative-drawer"

/** Of each navigator, where it was and under which names. */
type Place = { index?: number; routes: { name: string; state?: Place }[] }

/** What shows the same after a start. Any other screen needs what somebody chose before it opened. */
const places = new Set([
  "drawerStack",
  "adminStack",
  "dashboards",
  "reports",
  "settingsScreen",
  "profileScreen",
  "calendarScreen",
  "repReportsScreen",
  "dashboardWebViewScreen",
  "salesScreens",
  "unsyncedRequestScreen",
  "serviceScreen",
  "workOrdersScreen",
  "assetsScreen",
  "locationsScreen",
  "workRequestsScreen",
])

const canBeShown = ({ index = 0, routes }: Place): boolean =>
  routes[index] !== undefined &&
  routes.every(({ name, state }) => (places.has(name) || isEntry(name)) && (!state || canBeShown(state)))

/** Parameters stay behind: they can hold anything, and no place needs them. */
const placeOf = ({ index, routes }: InitialState): Place => ({
  index,
  routes: routes.map(({ name, state }) => ({ name, state: state && placeOf(state) })),
})

/** Where somebody was, if that can be shown again; if not, the application begins at Home. */
export const readPlace = async () => {
  try {
    const stored: Place | null = JSON.parse((await storage.read(NAVIGATION_PERSISTENCE_KEY)) ?? "null")
    return stored && canBeShown(stored) ? stored : undefined
  } catch {
    return undefined
  }
}

export const keepPlace = async (state?: NavigationState) => {
  if (state) await storage.write(NAVIGATION_PERSISTENCE_KEY, JSON.stringify(placeOf(state)))
}
