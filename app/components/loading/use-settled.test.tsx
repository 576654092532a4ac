import { act, fireEvent, render, screen } from "@testing-library/react-native"
import { Text } from "react-native"
import { BottomSheet, SheetManager } from "../bottom-sheet"
import { Dialog } from "../dialog"

jest.unmock("./use-settled")

test.each([
  { what: "sheet", Panel: BottomSheet },
  { what: "dialog", Panel: Dialog },
])(
  "the second of two hasty presses chooses nothing in the $what that the first one has opened",
  async ({ Panel }) => {
    jest.useFakeTimers()
    const choose = jest.fn()
    render(
      <Panel id="picker" isVisible>
        <Text onPress={choose}>option</Text>
      </Panel>,
    )
    act(() => SheetManager.show("picker"))
    const press = () => fireEvent.press(screen.getByText("option"))
    press()
    expect(choose).not.toHaveBeenCalled()
    await act(() => jest.advanceTimersByTimeAsync(1000))
    press()
    expect(choose).toHaveBeenCalledTimes(1)
    jest.useRealTimers()
  },
)
