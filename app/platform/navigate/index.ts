import { CommonActions, createNavigationContainerRef, type ParamListBase } from "@react-navigation/native"
import { development } from "../development"

/** The navigator, for whoever isn't inside one. */
export const navigationRef = createNavigationContainerRef<ParamListBase>()

/**
 * Opens a screen from anywhere: one of the root stack by its route name, an entry of the drawer by its translated
 * text. Before the navigator stands, the last wish waits for it; while nobody is signed in there is nowhere to go.
 */
export const navigate = (routeName: string) => {
  if (navigationRef.isReady()) go(routeName)
  else wish = routeName
}

/** Answers how to ask whether the person is still where he is now: what comes late leads nobody away. */
export const whereabouts = () => {
  const place = () => (navigationRef.isReady() ? navigationRef.getCurrentRoute()?.key : undefined)
  const before = place()
  // Before the navigator stands, nobody can go anywhere.
  return () => before === undefined || place() === before
}

let wish: string | undefined
navigationRef.addListener("ready", () => {
  if (wish) go(wish)
  wish = undefined
})

const go = (routeName: string) => {
  const routes: readonly string[] = navigationRef.getRootState()?.routeNames ?? []
  // A screen that is open already is gone back to, not opened twice.
  if (routes.includes(routeName))
    navigationRef.dispatch(CommonActions.navigate(routeName, undefined, { pop: true }))
  else if (routes.includes("drawerStack"))
    navigationRef.dispatch(CommonActions.navigate("drawerStack", { screen: routeName }, { pop: true }))
}

// For looking at a screen to which nothing leads yet, or only a long way.
const reachable = ["searchScreen", "clientScreen"]
development.event("open screen", Object.fromEntries(reachable.map((name) => [name, name])), navigate)
// The console of a browser, and with it a test, can go anywhere.
if (development.isOn) Object.assign(globalThis, { navigationRef })
