import type { NavigationAction, ParamListBase, Router, StackNavigationState } from "@react-navigation/native"
import { createNativeStackNavigator } from "@react-navigation/native-stack"
import { headerTitleStyle } from "../components/header-controls"
import { guarded } from "./layouts"
import { type ScreenName, screen } from "./screens"

type StackState = StackNavigationState<ParamListBase>

/** Navigating to a screen that is open already goes back to it, instead of opening it a second time on top. */
export const goesBack = <Action extends NavigationAction>(
  original: Router<StackState, Action>,
): Partial<Router<StackState, Action>> => ({
  getStateForAction: (state, action, options) =>
    original.getStateForAction(
      state,
      action.type === "NAVIGATE" ? { ...action, payload: { ...action.payload, pop: true } } : action,
      options,
    ),
})

const stackOf = (names: ScreenName[], headerShown = false) => {
  const Stack = createNativeStackNavigator()
  return () => (
    <Stack.Navigator
      screenOptions={{ headerShown, headerTitleStyle, headerShadowVisible: false }}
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
export const UnsyncedScreenStack = stackOf(["unsyncedRequestScreen"], true)
