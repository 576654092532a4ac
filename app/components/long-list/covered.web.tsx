import { type Ref, useImperativeHandle, useRef } from "react"
import { Animated, type ScrollViewProps, View, type ViewProps } from "react-native"

/** What the list reads of a row, to know how many are near the screen. */
type Measured = Pick<HTMLElement, "clientWidth" | "clientHeight">

/** A covered row keeps the height that it had. */
const Row = ({ ref, ...row }: ViewProps & { ref?: Ref<Measured> }) => {
  const view = useRef<View>(null)
  // For one that comes while the list is covered: any height will do until it is seen.
  const height = useRef(50)
  useImperativeHandle(ref, () => {
    const element = view.current as unknown as HTMLElement
    return {
      get clientWidth() {
        return element.clientWidth
      },
      get clientHeight() {
        if (element.clientWidth > 0) height.current = element.clientHeight
        return height.current
      },
    }
  }, [])
  return <View {...row} ref={view} />
}

/** The end of a scrolling is told a moment later. When the list is covered by then, it would seem to be at its top. */
const renderScrollComponent = ({ onScroll, ...props }: ScrollViewProps) => (
  <Animated.ScrollView
    {...props}
    onScroll={(event) => event.nativeEvent.layoutMeasurement.height > 0 && onScroll?.(event)}
  />
)

/**
 * A browser gives no size to what another screen covers. The list would take its rows for flat and draw thousands of
 * them, and have none where it stood when it shows again.
 */
export const coverable = { CellRendererComponent: Row, renderScrollComponent }
