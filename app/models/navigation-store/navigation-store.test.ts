/*
 * Checks which screen the navigation store names as open, from stored snapshots through to
 * dispatched actions.
 */
import { NavigationStoreModel } from "./navigation-store"

const route = (routeName: string, ...routes: object[]) => ({
  routeName,
  ...(routes.length && { index: 0, routes }),
})
const openRoute = (snapshot = {}) =>
  NavigationStoreModel.create(snapshot as never).findCurrentRoute()?.routeName

test("a stored state is taken over when it has an open screen; any other begins anew", () => {
  expect(openRoute()).toBe("drawerStack")
  const nested = route("drawerStack", route("Sales", route("salesScreens"), route("basket")))
  expect(openRoute({ state: { index: 0, routes: [nested] } })).toBe("salesScreens")
  // Index 3 points past the single route, so the snapshot can't be resolved and the initial state
  // replaces it.
  expect(openRoute({ state: { index: 3, routes: [nested] } })).toBe("drawerStack")
})

test("subscribers hear of each action, also when it changes nothing", () => {
  const store = NavigationStoreModel.create()
  const heard = jest.fn()
  store.actionSubscribers().push(heard)
  store.navigateTo("clientScreen")
  const { state } = store
  // The router answers undefined for the route that is already open, so the state stays the same
  // object and comes as both before and after.
  store.navigateTo("clientScreen")
  expect(store.findCurrentRoute()?.routeName).toBe("clientScreen")
  expect(heard).toHaveBeenLastCalledWith(expect.anything(), state, state)

  // With false the stack begins anew, so subscribers get undefined as the state before.
  store.dispatch({ type: "navigate", routeName: "basket" }, false)
  expect(heard).toHaveBeenLastCalledWith(expect.anything(), undefined, store.state)
  store.reset()
  expect(store.findCurrentRoute()?.routeName).toBe("drawerStack")
})
