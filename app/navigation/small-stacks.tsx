import type { NavigationAction, ParamListBase, Router, StackNavigationState } from "@react-navigation/native"
import { createNativeStackNavigator } from "@react-navigation/native-stack"
import { isAboutAnother } from "../components/screen-client"
import { guarded } from "./layouts"
import { type ScreenName, screen } from "./screens"

type StackState = StackNavigationState<ParamListBase>

/** Which document a screen is about, where it names one. */
const documentOf = (params: unknown): unknown => {
  const { route, form_id, workorder } = Object(params)
  return route ?? (form_id && `${form_id} ${workorder}`)
}

/**
 * Navigating to a screen that is open already goes back to it, instead of opening it a second time on top. One about another
 * client, work order or document stays beneath: whoever sells from a work order mustn't land in somebody else's basket.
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

/** New iPhones would go back at any sideways swipe, also over a row, a map or a form that is half filled. */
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
