import { type Ref, useImperativeHandle, useRef } from "react"
import { Animated, type ScrollViewProps, View, type ViewProps } from "react-native"

/** The sizes of a row that the list reads, to decide how many rows to draw. */
type Measured = Pick<HTMLElement, "clientWidth" | "clientHeight">

/** While another screen covers it, a browser gives a row the height 0: then it reports its last one. */
const Row = ({ ref, ...row }: ViewProps & { ref?: Ref<Measured> }) => {
  const view = useRef<View>(null)
  // The start value is for a row that is added while the list is covered. Any height will do until it shows.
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

/** The last scroll event comes late. If the list is covered by then, the event would report its top. */
const renderScrollComponent = ({ onScroll, ...props }: ScrollViewProps) => (
  <Animated.ScrollView
    {...props}
    onScroll={(event) => event.nativeEvent.layoutMeasurement.height > 0 && onScroll?.(event)}
  />
)

/**
 * In a browser, what another screen covers has the size 0. The list would draw thousands of rows to fill the
 * screen, and have none at its scroll position when it shows again.
 */
export const coverable = { CellRendererComponent: Row, renderScrollComponent }
