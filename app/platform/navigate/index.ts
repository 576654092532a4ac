import {
  CommonActions,
  createNavigationContainerRef,
  type ParamListBase,
  StackActions,
} from "@react-navigation/native"
import { development } from "../development"

/** The navigator, for code outside of its screens. */
export const navigationRef = createNavigationContainerRef<ParamListBase>()

/**
 * Opens a screen from anywhere: one of the root stack by its route name, an entry of the drawer by its
 * translated text. Before the navigator is ready, the last call waits. Without a sign-in, nothing opens.
 */
export const navigate = (routeName: string, params?: object) => {
  if (navigationRef.isReady()) go(routeName, params)
  else wish = routeName
}

/**
 * Opens an entry of the drawer. If a screen lies over the drawer, the entry's own screen opens above that one
 * instead, so that going back leads to it with everything that was typed.
 */
export const navigateKeeping = (entry: string, screenName: string) => {
  const root = navigationRef.isReady() ? navigationRef.getRootState() : undefined
  const open = root?.routes[root.index]?.name
  if (!root || open === "drawerStack") navigate(entry)
  else if (open !== screenName) navigationRef.dispatch({ ...StackActions.push(screenName), target: root.key })
}

/**
 * Opens a screen above the current one. If it is already open further down, it opens a second time: going
 * back to it would close a form that is being filled in above it.
 */
export const navigateAbove = (screenName: string) => {
  const root = navigationRef.isReady() ? navigationRef.getRootState() : undefined
  const isBeneath = root?.routes.slice(0, root.index).some(({ name }) => name === screenName)
  if (!root || !isBeneath || root.routes[root.index]?.name === screenName) navigate(screenName)
  else navigationRef.dispatch({ ...StackActions.push(screenName), target: root.key })
}

type Places = {
  readonly index?: number
  readonly routes: readonly { readonly key?: string; readonly state?: Places }[]
}
/** The keys of the navigators' open routes, that of the screen itself last. */
const openKeys = (places: Places | undefined): (string | undefined)[] => {
  const open = places?.routes[places.index ?? 0]
  return open ? [open.key, ...openKeys(open.state)] : []
}

/**
 * Answers a function that says whether the current screen is still open, so that a late answer doesn't
 * navigate away from another one.
 */
export const whereabouts = () => {
  const places = () => (navigationRef.isReady() ? openKeys(navigationRef.getRootState()) : [])
  const before = places().at(-1)
  // Before the navigator is ready, no screen can be left. Tabs that are still loading add their keys later,
  // so the screen's key needn't stay the last one.
  return () => before === undefined || places().includes(before)
}

let wish: string | undefined
navigationRef.addListener("ready", () => {
  if (wish) go(wish)
  wish = undefined
})

const go = (routeName: string, params?: object) => {
  const routes: readonly string[] = navigationRef.getRootState()?.routeNames ?? []
  // If the screen is already open, go back to it instead of opening it twice.
  if (routes.includes(routeName))
    navigationRef.dispatch(CommonActions.navigate(routeName, params, { pop: true }))
  else if (routes.includes("drawerStack"))
    navigationRef.dispatch(CommonActions.navigate("drawerStack", { screen: routeName }, { pop: true }))
}

// For developers: opens screens to which no short way leads.
const reachable = ["searchScreen", "clientScreen"]
development.event("open screen", Object.fromEntries(reachable.map((name) => [name, name])), navigate)
// In a browser, tests and the console can open any screen.
if (development.isOn) Object.assign(globalThis, { navigationRef })
