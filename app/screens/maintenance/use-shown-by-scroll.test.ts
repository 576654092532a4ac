import { act, renderHook } from "@testing-library/react-native"
import { useShownByScroll } from "./use-shown-by-scroll"

test("what gave way to a finger comes back at the top, and over a list that has become too short to scroll", () => {
  const { result, rerender } = renderHook(useShownByScroll, { initialProps: 40 })
  const scrollTo = (y: number) =>
    act(() => result.current.scroll.onScroll?.({ nativeEvent: { contentOffset: { y } } } as never))
  const dragDown = () => {
    result.current.scroll.onScrollBeginDrag?.({} as never)
    scrollTo(300)
    result.current.scroll.onScrollEndDrag?.({} as never)
    expect(result.current.isShown).toBe(false)
  }
  dragDown()
  scrollTo(0)
  expect(result.current.isShown).toBe(true)
  dragDown()
  rerender(2)
  expect(result.current.isShown).toBe(true)
})
