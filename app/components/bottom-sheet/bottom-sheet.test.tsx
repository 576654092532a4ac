import { act, fireEvent, render, screen } from "@testing-library/react-native"
import { DeviceEventEmitter, Text } from "react-native"
import { takeBackKey } from "../../platform/back-key"
import { BottomSheet, SheetManager } from "."

beforeEach(() => jest.useFakeTimers())
afterEach(() => jest.useRealTimers())

const closed = jest.fn()

/** Starts to close the sheet. `act` doesn't get the promise, because it would wait for the end. */
const hide = () => {
  let hidden: Promise<void> | undefined
  act(() => {
    hidden = SheetManager.hide("picker")
  })
  return hidden
}

test("of two sheets with one id the topmost opens, and hiding it ends when it has gone", async () => {
  render(
    <>
      <BottomSheet id="picker">
        <Text>below</Text>
      </BottomSheet>
      <BottomSheet id="picker" onClose={closed}>
        <Text>on top</Text>
      </BottomSheet>
    </>,
  )
  act(() => SheetManager.show("picker"))
  expect(screen.getByText("on top")).toBeOnTheScreen()
  expect(screen.queryByText("below")).toBeNull()

  const wasThereStill = hide()?.then(() => screen.queryByText("on top") !== null)
  expect(closed).not.toHaveBeenCalled()
  await act(() => jest.advanceTimersByTimeAsync(1000))
  expect(await wasThereStill).toBe(false)
  expect(closed).toHaveBeenCalledTimes(1)
})

test("a sheet that is asked for while it closes opens again", async () => {
  render(
    <BottomSheet id="picker">
      <Text>options</Text>
    </BottomSheet>,
  )
  act(() => SheetManager.show("picker"))
  void hide()
  act(() => SheetManager.show("picker"))
  await act(() => jest.advanceTimersByTimeAsync(1000))
  expect(screen.getByText("options")).toBeOnTheScreen()
})

test("what closes the sheet is done once, also when it is pressed twice in haste", () => {
  const choose = jest.fn(() => void SheetManager.hide("picker"))
  render(
    <BottomSheet id="picker">
      <Text onPress={choose}>option</Text>
    </BottomSheet>,
  )
  act(() => SheetManager.show("picker"))
  for (let press = 0; press < 2; press++) fireEvent.press(screen.getByText("option"))
  expect(choose).toHaveBeenCalledTimes(1)
})

test("the back key right after the press that opens a sheet closes the sheet, not the screen below", () => {
  const leaveScreen = jest.fn()
  const releaseBackKey = takeBackKey(leaveScreen)
  render(
    <BottomSheet id="picker">
      <Text>options</Text>
    </BottomSheet>,
  )
  const goBack = () => DeviceEventEmitter.emit("hardwareBackPress")
  act(() => {
    SheetManager.show("picker")
    goBack()
  })
  expect(leaveScreen).not.toHaveBeenCalled()
  expect(screen.queryByText("options")).toBeNull()
  goBack()
  expect(leaveScreen).toHaveBeenCalledTimes(1)
  releaseBackKey()
})

test("what lies behind a sheet is a button only where it closes the sheet", () => {
  const sheet = (closesBeside: boolean) => (
    <BottomSheet id="picker" closesBeside={closesBeside}>
      <Text>options</Text>
    </BottomSheet>
  )
  const { rerender } = render(sheet(true))
  act(() => SheetManager.show("picker"))
  const close = () => screen.queryByRole("button", { name: "Close" })
  expect(close()).toBeOnTheScreen()
  rerender(sheet(false))
  expect(close()).toBeNull()
})

test("hiding ends although the screen went away, or nothing was open", async () => {
  await SheetManager.hide("picker")
  const { unmount } = render(
    <BottomSheet id="picker">
      <Text>options</Text>
    </BottomSheet>,
  )
  await SheetManager.hide("picker")
  act(() => SheetManager.show("picker"))
  const hidden = hide()
  unmount()
  await hidden
})
