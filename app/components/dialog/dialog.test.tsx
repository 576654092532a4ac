import { fireEvent, render, screen } from "@testing-library/react-native"
import { Text } from "react-native"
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
