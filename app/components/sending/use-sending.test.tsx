import {
  CommonActions,
  createNavigationContainerRef,
  NavigationContainer,
  type ParamListBase,
} from "@react-navigation/native"
import { createNativeStackNavigator } from "@react-navigation/native-stack"
import { act, render } from "@testing-library/react-native"
import Toast from "react-native-toast-message"
import { useSending } from "."

const Stack = createNativeStackNavigator()
const Empty = () => null
let sending: ReturnType<typeof useSending>
const Basket = () => {
  sending = useSending()
  return null
}

test("who sends sees no message of an earlier attempt, can't step back meanwhile, and is led home afterwards where his visit has ended", async () => {
  const navigation = createNavigationContainerRef<ParamListBase>()
  render(
    <NavigationContainer ref={navigation}>
      <Stack.Navigator>
        <Stack.Screen name="home" component={Empty} />
        <Stack.Screen name="client" component={Empty} />
        <Stack.Screen name="basket" component={Basket} />
      </Stack.Navigator>
    </NavigationContainer>,
  )
  const at = () => navigation.getCurrentRoute()?.name
  act(() => navigation.dispatch(CommonActions.navigate("client")))
  act(() => navigation.dispatch(CommonActions.navigate("basket")))

  const hide = jest.spyOn(Toast, "hide")
  let arrive = () => {}
  act(() => void sending.send(() => new Promise((resolve) => (arrive = () => resolve(undefined)))))
  expect(hide).toHaveBeenCalled()
  act(() => navigation.goBack())
  act(() => navigation.dispatch(CommonActions.navigate("home", undefined, { pop: true })))
  expect(at()).toBe("basket")
  await act(async () => arrive())
  expect(at()).toBe("home")
})
