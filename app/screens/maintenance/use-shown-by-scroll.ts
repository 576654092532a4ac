import { useEffect, useRef, useState } from "react"
import type { ScrollViewProps } from "react-native"

/**
 * Hides a floating element while a finger scrolls towards the end of a list. It is shown again on the way up,
 * at the top, and when `content` changes, since the list may be too short to scroll then.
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
