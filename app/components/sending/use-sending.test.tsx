/*
 * Runs `useSending` inside a real navigator, with a task that stays pending until the test ends
 * it, to check what happens to navigation during and after sending.
 */
import { CommonActions } from "@react-navigation/native"
import { act, render } from "@testing-library/react-native"
import Toast from "react-native-toast-message"
import { Empty, stacked } from "../navigating/testing"
import { useSending } from "."

let sending: ReturnType<typeof useSending>
const Basket = () => {
  sending = useSending()
  return null
}

test("who sends sees no message of an earlier attempt, can't step back meanwhile, and is led home afterwards where his visit has ended", async () => {
  const { navigation, view } = stacked({ home: Empty, client: Empty, basket: Basket })
  render(view)
  const at = () => navigation.getCurrentRoute()?.name
  act(() => navigation.navigate("client"))
  act(() => navigation.navigate("basket"))

  const hide = jest.spyOn(Toast, "hide")
  let arrive = () => {}
  // The promise resolves only when `arrive` is called, so the steps below happen while sending.
  act(() => void sending.send(() => new Promise((resolve) => (arrive = () => resolve(undefined)))))
  expect(hide).toHaveBeenCalled()
  act(() => navigation.goBack())
  // Unlike the step back, which is dropped, this action is postponed and followed after the
  // answer.
  act(() => navigation.dispatch(CommonActions.navigate("home", undefined, { pop: true })))
  expect(at()).toBe("basket")
  await act(async () => arrive())
  expect(at()).toBe("home")
})
