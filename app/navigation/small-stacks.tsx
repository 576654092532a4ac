import type { NavigationAction, ParamListBase, Router, StackNavigationState } from "@react-navigation/native"
import { createNativeStackNavigator } from "@react-navigation/native-stack"
import { isAboutAnother } from "../components/screen-client"
import { guarded } from "./layouts"
import { type ScreenName, screen } from "./screens"

type StackState = StackNavigationState<ParamListBase>

/** The document that a screen is about, if its parameters name one. */
const documentOf = (params: unknown): unknown => {
  const { route, form_id, workorder } = Object(params)
  return route ?? (form_id && `${form_id} ${workorder}`)
}

/**
 * `navigate` goes back to a screen that is open already, instead of opening it again on top. But one about
 * another client, work order or document stays below a new one: otherwise a representative who sells from a
 * work order would land in another client's basket.
 */
export const goesBack = <Action extends NavigationAction>(
  original: Router<StackState, Action>,
): Partial<Router<StackState, Action>> => ({
  getStateForAction(state, action, options) {
    if (action.type !== "NAVIGATE") return original.getStateForAction(state, action, options)
    const { name, params } = Object(action.payload)
    const open = state.routes.findLast((route) => route.name === name)
    const [before, wanted] = [documentOf(open?.params), documentOf(params)]
    const isElse = (before && wanted && before !== wanted) || isAboutAnother(open?.key)
    return original.getStateForAction(
      state,
      { ...action, payload: { ...action.payload, pop: !isElse } },
      options,
    )
  },
})

/** Otherwise new iPhones go back on any sideways swipe, also over a row, a map or a half-filled form. */
export const onlyFromEdge = { fullScreenGestureEnabled: false }

const stackOf = (names: ScreenName[]) => {
  const Stack = createNativeStackNavigator()
  return () => (
    <Stack.Navigator
      screenOptions={{ ...onlyFromEdge, headerShown: false }}
      screenLayout={guarded}
      UNSTABLE_router={goesBack}
    >
      {names.map((name) => (
        <Stack.Screen key={name} name={name} getComponent={screen(name)} />
      ))}
    </Stack.Navigator>
  )
}

export const CalendarScreenStack = stackOf(["calendarScreen", "multiSelectClientsCalendar"])
export const SalesScreenStack = stackOf([
  "salesScreens",
  "salesReportsScreen",
  "invoiceChartScreen",
  "saleOrdersReportScreen",
  "saleOrderDetailsScreen",
  "salesTransferScreen",
  "salesTransferLoadUnloadScreen",
  "transferCardDetailsScreen",
  "endOfDayReportScreen",
])
export const RepReportsScreenStack = stackOf(["repReportsScreen"])
export const DashboardWebViewStack = stackOf(["dashboardWebViewScreen"])
export const UnsyncedScreenStack = stackOf(["unsyncedRequestScreen"])
