import { createBottomTabNavigator } from "@react-navigation/bottom-tabs"
import { NavigationContainer } from "@react-navigation/native"
import { createNativeStackNavigator } from "@react-navigation/native-stack"
import { act, fireEvent, render, screen } from "@testing-library/react-native"
import { useEffect } from "react"
import { Text } from "react-native"
import { Empty, stacked } from "../components/navigating/testing"
import { en } from "../i18n/en"
import { development } from "../platform/development"
import { guarded, onlyWhileOpen } from "./layouts"
import { maintenanceTabs } from "./service-tabs"
import { Tabs } from "./tabs"

const Stack = createNativeStackNavigator()
const Entries = createBottomTabNavigator()

const opened = jest.fn()
const Calendar = () => {
  useEffect(opened, [])
  return null
}
const Drawer = () => (
  <Entries.Navigator>
    <Entries.Screen name="calendar" component={Calendar} layout={onlyWhileOpen} />
    <Entries.Screen name="sales" component={Empty} />
  </Entries.Navigator>
)

test("an entry starts afresh when another was open, and stays as it is under a screen over all", () => {
  const { navigation, view } = stacked({ drawer: Drawer, client: Empty })
  const go = (name: string) => act(() => navigation.navigate(name))
  render(view)
  go("client")
  act(() => navigation.goBack())
  expect(opened).toHaveBeenCalledTimes(1)
  go("sales")
  go("calendar")
  expect(opened).toHaveBeenCalledTimes(2)
})

const readOrders = jest.fn((): string => {
  throw new Error("No orders")
})
const Orders = () => <Text>{readOrders()}</Text>

test("a screen that can't be drawn says so, and can be tried again", () => {
  jest.spyOn(console, "error").mockImplementation(() => {})
  render(
    <NavigationContainer>
      <Stack.Navigator screenLayout={guarded}>
        <Stack.Screen name="orders" component={Orders} />
      </Stack.Navigator>
    </NavigationContainer>,
  )
  expect(screen.getByText(en.common.errorOccurredTryAgain)).toBeOnTheScreen()
  expect(development.logged("error")).toContain('showing "orders": No orders')
  readOrders.mockReturnValue("Two orders")
  fireEvent.press(screen.getByText(en.mapViewScreen.pleaseTryAgain))
  expect(screen.getByText("Two orders")).toBeOnTheScreen()
})

test("the header of a tab is whole before its screen is drawn", () => {
  const requests = { ...maintenanceTabs.workRequestsScreen, shows: Empty }
  render(
    <NavigationContainer>
      <Tabs tabs={{ requests }} />
    </NavigationContainer>,
  )
  expect(screen.getByRole("button", { name: en.appDrawer.home })).toBeOnTheScreen()
  expect(screen.getByText(en.workRequests.title)).toBeOnTheScreen()
})
