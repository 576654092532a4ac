import type { InitialState, NavigationState } from "@react-navigation/native"
import { NAVIGATION_PERSISTENCE_KEY } from "../constants"
import { storage } from "../platform/storage"
import { isEntry } from "./representative-drawer"

/** What is kept of a navigator's state: the names of its routes, and which one is open. */
type Place = { index?: number; routes: { name: string; state?: Place }[] }

/** The screens that can open again after a start. All others need something that the user chose before. */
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

/** Leaves out the parameters: some can't be written as JSON, and these screens need none. */
const placeOf = ({ index, routes }: InitialState): Place => ({
  index,
  routes: routes.map(({ name, state }) => ({ name, state: state && placeOf(state) })),
})

/** The screens that were open last, if they can open again. Otherwise the application begins at Home. */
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
