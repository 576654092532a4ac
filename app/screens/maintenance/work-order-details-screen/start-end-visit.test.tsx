import { act, render } from "@testing-library/react-native"
import { StyleSheet } from "react-native"
import { StartEndVisit } from "./start-end-visit"

const bar = (visitType?: "link" | "unlink") => (
  <StartEndVisit
    isThereVisit={!!visitType}
    visitTime={Date.now()}
    visitType={visitType}
    onPressStartVisit={() => {}}
    onPressEndVisit={() => {}}
    onPressLinkVisit={() => {}}
  />
)

test.each([undefined, "link"] as const)("the second press of a hasty thumb ends no visit (%s)", (before) => {
  jest.useFakeTimers()
  const { rerender, toJSON } = render(bar(before))
  act(() => jest.advanceTimersByTime(1000))
  // Looks for the cover by its style, since a press in a test ignores what lies above a button.
  const isCovered = () => JSON.stringify(toJSON()).includes(JSON.stringify(StyleSheet.absoluteFill))
  rerender(bar("unlink"))
  expect(isCovered()).toBe(true)
  act(() => jest.advanceTimersByTime(400))
  expect(isCovered()).toBe(false)
  jest.useRealTimers()
})
