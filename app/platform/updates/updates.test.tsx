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

test("an update that comes after minutes takes no half-made document with it, and nobody's sign-in", async () => {
  render(
    <NavigationContainer ref={navigationRef}>
      <Stack.Navigator>
        <Stack.Screen name="homeScreen" component={Empty} />
        <Stack.Screen name="clientCashPaymentScreen" component={Empty} />
        <Stack.Screen name="loginScreen" component={Empty} />
      </Stack.Navigator>
    </NavigationContainer>,
  )
  const installWhile = async (goOn: () => void) => {
    const installing = updates.install()
    act(goOn)
    arrive()
    await installing
  }
  await installWhile(() => navigate("clientCashPaymentScreen"))
  await installWhile(() => navigationRef.resetRoot({ routes: [{ name: "loginScreen" }] }))
  expect(reloadAsync).not.toHaveBeenCalled()
  await installWhile(() => navigationRef.resetRoot({ routes: [{ name: "homeScreen" }] }))
  expect(reloadAsync).toHaveBeenCalled()
})
