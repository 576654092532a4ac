import { NavigationContext } from "@react-navigation/native"
import { type ComponentProps, useContext, useRef } from "react"
// biome-ignore lint/style/noRestrictedImports: this is the one that all others use
import { type GestureResponderEvent, Pressable as SystemPressable } from "react-native"
import { notePress } from "../../utils/double-press"
import { isRecent } from "../../utils/recent"
import { showFailure } from "../../utils/toast"

type PressableProps = Omit<ComponentProps<typeof SystemPressable>, "onPress"> & {
  /** Returns the promise of what it starts, where that takes time. */
  onPress?: ((event: GestureResponderEvent) => unknown) | null
}

/**
 * When a press has last left each screen. Until a slow phone has drawn the next one, the old one can still be
 * touched.
 */
const leftAt = new WeakMap<object, number>()
const drawingMs = 1000

/**
 * Everything that can be pressed. A second press does nothing while the work of the first goes on, or once
 * that has left the screen. If the work fails, the user is told.
 */
export const Pressable = ({ onPress, ...props }: PressableProps) => {
  const navigation = useContext(NavigationContext)
  const isHere = () => navigation?.isFocused() ?? true
  const isBusy = useRef(false)
  const hasLedAway = useRef(false)
  /**
   * Whether the control was disabled when the touch began. In a browser, the touch first takes the focus from
   * a field, and this may enable the control before the press is reported.
   */
  const wasOff = useRef(false)

  const press = async (event: GestureResponderEvent) => {
    notePress(event?.nativeEvent ?? {})
    if (wasOff.current) {
      wasOff.current = false
      return
    }
    const wasHere = isHere()
    const isJustLeft = navigation && isRecent(leftAt.get(navigation) ?? 0, drawingMs)
    if (isBusy.current || (!wasHere && (hasLedAway.current || isJustLeft))) return
    try {
      const work = onPress?.(event)
      isBusy.current = work instanceof Promise
      if (isBusy.current) await work
    } catch (error) {
      showFailure(error, 3000)
    }
    isBusy.current = false
    hasLedAway.current = wasHere && !isHere()
    if (navigation && hasLedAway.current) leftAt.set(navigation, Date.now())
  }
  return (
    <SystemPressable
      {...props}
      onPointerDown={() => {
        wasOff.current = !!props.disabled
      }}
      onPress={onPress && ((event) => void press(event))}
    />
  )
}
