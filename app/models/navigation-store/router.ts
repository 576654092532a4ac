/** A navigator: its routes, and which of them is open. A route that is a navigator itself has the same fields. */
export type RouteState = { readonly index: number; readonly routes: readonly Route[] }
export type Route = { readonly routeName: string } & Partial<RouteState>

export type RouterAction =
  { readonly type: "init" } | { readonly type: "navigate"; readonly routeName: string }

/** A plain stack of screens. */
export const router = {
  /** The state after the action; undefined when nothing changes. Without a state the stack begins anew. */
  getStateForAction(action: RouterAction, state?: RouteState): RouteState | undefined {
    const { index, routes } = state ?? { index: 0, routes: [{ routeName: "drawerStack" }] }
    if (action.type === "init") return state ? undefined : { index, routes }
    if (routes[index]?.routeName === action.routeName) return undefined
    // A screen that is already in the stack: go back to it.
    const place = routes.findIndex(({ routeName }) => routeName === action.routeName)
    const kept = routes.slice(0, place < 0 ? index + 1 : place)
    return { index: kept.length, routes: [...kept, { routeName: action.routeName }] }
  },

  /** Fails for a state without routes. */
  getPathAndParamsForState(state: RouteState) {
    const path: string[] = []
    let open: Partial<RouteState> = state
    while (open.routes) {
      const route: Route | undefined = open.routes[open.index ?? -1]
      if (!route) throw new Error("The navigation state has no open route")
      path.push(route.routeName)
      open = route
    }
    if (path.length === 0) throw new Error("The navigation state has no routes")
    return { path: path.join("/"), params: {} }
  },
}
