import { fireEvent, render, screen } from "@testing-library/react-native"
import { DeviceEventEmitter, Modal, Platform, Text } from "react-native"
import { takeBackKey } from "../../platform/back-key"
import { Dialog } from "."

test("a dialog that is fading out can't be answered a second time", () => {
  const answer = jest.fn()
  const dialog = (isVisible: boolean) => (
    <Dialog isVisible={isVisible}>
      <Text onPress={answer}>Submit</Text>
    </Dialog>
  )
  const { rerender } = render(dialog(true))
  for (const isVisible of [true, false]) {
    rerender(dialog(isVisible))
    fireEvent.press(screen.getByText("Submit"))
  }
  expect(answer).toHaveBeenCalledTimes(1)
})

test("the back key closes a dialog that the system hasn't drawn yet, not the screen below", () => {
  const [leaveScreen, dismiss] = [jest.fn(), jest.fn()]
  const releaseBackKey = takeBackKey(leaveScreen)
  const { unmount } = render(
    <Dialog isVisible onDismiss={dismiss}>
      <Text>Submit</Text>
    </Dialog>,
  )
  const goBack = () => DeviceEventEmitter.emit("hardwareBackPress")
  goBack()
  expect(dismiss).toHaveBeenCalledTimes(1)
  unmount()
  goBack()
  expect(leaveScreen).toHaveBeenCalledTimes(1)
  releaseBackKey()
})

test.each([
  { system: "android", modals: 1 },
  // An iPhone never shows a second modal of the same screen.
  { system: "ios", modals: 0 },
] as const)("what nobody may get past shows above open modals ($system)", ({ system, modals }) => {
  jest.replaceProperty(Platform, "OS", system as "ios")
  render(
    <Dialog isVisible isAboveAll>
      <Text>Switch on the location</Text>
    </Dialog>,
  )
  expect(screen.getByText("Switch on the location")).toBeOnTheScreen()
  expect(screen.UNSAFE_queryAllByType(Modal)).toHaveLength(modals)
})
