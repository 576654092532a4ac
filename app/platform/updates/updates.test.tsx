import { NavigationContainer } from "@react-navigation/native"
import { createNativeStackNavigator } from "@react-navigation/native-stack"
import { act, render } from "@testing-library/react-native"
import { reloadAsync } from "expo-updates"
import { Empty } from "../../components/navigating/testing"
import { navigate, navigationRef } from "../navigate"
import { updates } from "."

let arrive = () => {}
jest.mock("expo-updates", () => ({
  fetchUpdateAsync: () => new Promise<void>((resolve) => (arrive = resolve)),
  reloadAsync: jest.fn(),
}))

const Stack = createNativeStackNavigator()

test("an update that comes after minutes takes no half-made document with it", async () => {
  render(
    <NavigationContainer ref={navigationRef}>
      <Stack.Navigator>
        <Stack.Screen name="homeScreen" component={Empty} />
        <Stack.Screen name="clientCashPaymentScreen" component={Empty} />
      </Stack.Navigator>
    </NavigationContainer>,
  )
  const installAt = async (routeName: string) => {
    const installing = updates.install()
    act(() => navigate(routeName))
    arrive()
    await installing
  }
  await installAt("clientCashPaymentScreen")
  expect(reloadAsync).not.toHaveBeenCalled()
  await installAt("homeScreen")
  expect(reloadAsync).toHaveBeenCalled()
})
