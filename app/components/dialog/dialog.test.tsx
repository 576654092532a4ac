import { fireEvent, render, screen } from "@testing-library/react-native"
import { Modal, Platform, Text } from "react-native"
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

test.each([
  { system: "android", modals: 1 },
  // There, a second modal from the same screen never shows.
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
