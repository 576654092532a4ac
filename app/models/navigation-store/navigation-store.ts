import { types } from "mobx-state-tree"
import { type Route, type RouterAction, type RouteState, router } from "./router"

type Subscriber = (action: RouterAction, before: RouteState | undefined, after: RouteState) => void

const initialState = router.getStateForAction({ type: "init" })!

const isResolvable = (state: RouteState) => {
  try {
    router.getPathAndParamsForState(state)
    return true
  } catch {
    return false
  }
}

const NavigationEvents = types
  .model("NavigationEvents")
  .volatile(() => ({ subs: [] as Subscriber[] }))
  .actions((self) => ({
    fireSubscribers(...event: Parameters<Subscriber>) {
      for (const subscriber of self.subs) subscriber(...event)
    },
  }))

/**
 * The screen that a new visit should open, for the stores, which can't import screens. The navigator knows which screen
 * is really open; to open one from a store, use `platform/navigate`.
 */
export const NavigationStoreModel = NavigationEvents.named("NavigationStore")
  .props({ state: types.frozen<RouteState>(initialState) })
  .preProcessSnapshot((snapshot) =>
    snapshot?.state && !isResolvable(snapshot.state) ? { ...snapshot, state: initialState } : snapshot,
  )
  .actions((self) => ({
    actionSubscribers: () => self.subs,
    dispatch(action: RouterAction, useCurrentState = true) {
      const before = useCurrentState ? self.state : undefined
      self.state = router.getStateForAction(action, before) ?? self.state
      self.fireSubscribers(action, before, self.state)
      return true
    },
    reset() {
      self.state = initialState
    },
    /** The name of the innermost open route. */
    findCurrentRoute() {
      let route: Route | undefined
      let open: Partial<RouteState> = self.state
      while (open.routes) {
        route = open.routes[open.index ?? 0]
        open = route ?? {}
      }
      return route
    },
  }))
  .actions((self) => ({
    navigateTo(routeName: string) {
      self.dispatch({ type: "navigate", routeName })
    },
  }))
