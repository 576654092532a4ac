import { useEffect, useRef, useState } from "react"
import type { ScrollViewProps } from "react-native"

/**
 * What floats over a list gives way while a finger moves towards its end. It comes back on the way up, at the top, and when
 * the `content` changes, which may be too short to scroll by then.
 */
export const useShownByScroll = (content: unknown) => {
  const [isShown, setIsShown] = useState(true)
  // biome-ignore lint/correctness/useExhaustiveDependencies: anew for each content
  useEffect(() => setIsShown(true), [content])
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
      if (contentOffset.y <= 0) setIsShown(true)
      else if (isDragged.current && contentOffset.y !== lastOffset.current)
        setIsShown(contentOffset.y < lastOffset.current)
      lastOffset.current = contentOffset.y
    },
  }
  return { isShown, scroll }
}
