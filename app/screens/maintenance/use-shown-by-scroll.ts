import { useRef, useState } from "react"
import type { ScrollViewProps } from "react-native"

/** What floats over a list gives way while a finger moves towards its end, and comes back on the way up. */
export const useShownByScroll = () => {
  const [isShown, setIsShown] = useState(true)
  const isDragged = useRef(false)
  const lastOffset = useRef(0)
  const scroll: Pick<ScrollViewProps, "onScrollBeginDrag" | "onScrollEndDrag" | "onScroll"> = {
    onScrollBeginDrag() {
      isDragged.current = true
    },
    onScrollEndDrag() {
      isDragged.current = false
    },
    onScroll({ nativeEvent: { contentOffset } }) {
      if (isDragged.current && contentOffset.y !== lastOffset.current)
        setIsShown(contentOffset.y < lastOffset.current)
      lastOffset.current = contentOffset.y
    },
  }
  return { isShown, scroll }
}
