import { NavigationContext } from "@react-navigation/native"
import {
  type ReactElement,
  type ReactNode,
  type Ref,
  useContext,
  useEffect,
  useImperativeHandle,
  useRef,
  useState,
} from "react"
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native"
import ActionSheet, { type ActionSheetRef } from "react-native-actions-sheet"
import { Gesture, GestureDetector } from "react-native-gesture-handler"
import { translate } from "../../i18n"
import { takeBackKey } from "../../platform/back-key"
import { color, tailwindPalette } from "../../theme"
import { noteClosing } from "../../utils/double-press"
import { useEffectEvent } from "../../utils/effect-event"
import { HasteShield, ThumbShield } from "../haste-shield"
import { ToastHost } from "../toast"
import { mountSheet, type SheetHandle } from "./sheet-manager"

type BottomSheetProps = {
  /** The name by which `SheetManager` finds the sheet. */
  id?: string
  ref?: Ref<SheetHandle>
  /** The look of the panel, above all its height. */
  containerStyle?: StyleProp<ViewStyle>
  /** Whether the panel has a handle that is pulled down to close it. */
  gestureEnabled?: boolean
  /** Whether a touch beside the panel closes it. What is filled in there would be lost with it. */
  closesBeside?: boolean
  /** The colour of the handle on the top edge. */
  indicatorColor?: string
  bounceOnOpen?: boolean
  onOpen?: () => void
  /** Called after every closing, whatever closed the sheet. */
  onClose?: () => void
  /** Drawn over the open sheet. */
  ExtraOverlayComponent?: ReactElement
  children: ReactNode
}

/**
 * A panel that slides up from the bottom. Its content lives only while it is open. What scrolls inside it is a
 * `SheetScrollView` or a `SheetFlatList`: any other list would be kept from scrolling. The room for the system's bar below is
 * the panel's own. What opens over the open sheet belongs into it: an iPhone shows nothing that was opened beside it.
 */
export const BottomSheet = ({
  id,
  ref,
  containerStyle,
  gestureEnabled,
  closesBeside = true,
  indicatorColor = tailwindPalette.gray[300],
  bounceOnOpen,
  onOpen,
  onClose,
  ExtraOverlayComponent,
  children,
}: BottomSheetProps) => {
  const navigation = useContext(NavigationContext)
  const [isOpen, setIsOpen] = useState(false)
  const panel = useRef<ActionSheetRef>(null)
  const isClosing = useRef(false)
  const [takesTouches, setTakesTouches] = useState(true)
  const afterClosing = useRef<(() => void)[]>([])
  const releaseBackKey = useRef(() => {})

  const open = () => {
    // Now, not when the panel has been drawn: until then, a step back would close the screen below.
    releaseBackKey.current()
    releaseBackKey.current = takeBackKey(() => void sheet.hide())
    setIsOpen(true)
  }
  const [sheet] = useState<SheetHandle>(() => ({
    show: () => {
      // An answer that comes late opens nothing over the next screen.
      if (navigation?.isFocused() === false) return
      if (isClosing.current) afterClosing.current.push(open)
      else open()
    },
    hide: () =>
      new Promise((resolve) => {
        if (!panel.current) {
          releaseBackKey.current()
          setIsOpen(false)
          return resolve()
        }
        afterClosing.current.push(resolve)
        // Told twice, the panel would close once more, by then with what was opened next.
        if (!isClosing.current) panel.current.hide()
      }),
    setModalVisible: (visible = !panel.current) => void (visible ? sheet.show() : sheet.hide()),
  }))
  useImperativeHandle(ref, () => sheet, [sheet])

  const closed = useEffectEvent(() => {
    isClosing.current = false
    releaseBackKey.current()
    setTakesTouches(true)
    onClose?.()
    for (const proceed of afterClosing.current.splice(0)) proceed()
  })
  useEffect(() => {
    if (!isOpen) return
    panel.current?.show()
    // Runs when the panel has closed, and also when its screen goes with the sheet still open.
    return () => closed()
  }, [isOpen])
  useEffect(() => () => releaseBackKey.current(), [])

  // A tab or a drawer keeps its screens: the one that is looked at has its sheets on top.
  useEffect(() => {
    if (!id) return
    const mount = () => mountSheet({ id, sheet, isOpen: () => panel.current !== null })
    let unmount = mount()
    const unsubscribe = navigation?.addListener("focus", () => {
      unmount()
      unmount = mount()
    })
    return () => {
      unsubscribe?.()
      unmount()
    }
  }, [id, sheet, navigation])

  if (!isOpen) return null
  return (
    <ActionSheet
      ref={panel}
      // The package's own dragging goes on from the top of a list that is scrolled back: that would close the sheet, with all
      // that was typed.
      gestureEnabled={false}
      closeOnTouchBackdrop={closesBeside}
      // It comes before everything else in the sheet.
      backdropProps={
        closesBeside
          ? { role: "button", "aria-label": translate("common.close") }
          : { "aria-hidden": true, tabIndex: -1 }
      }
      headerAlwaysVisible={gestureEnabled}
      CustomHeaderComponent={<Handle color={indicatorColor} onPull={() => void sheet.hide()} />}
      // A second, hasty press must not do again what closed the sheet.
      containerStyle={StyleSheet.flatten([containerStyle, !takesTouches && styles.untouchable])}
      defaultOverlayOpacity={0.4}
      overlayColor={color.blackDark}
      openAnimationConfig={bounceOnOpen ? { damping: 25, stiffness: 220, mass: 1 } : undefined}
      onOpen={onOpen}
      onBeforeClose={() => {
        isClosing.current = true
        setTakesTouches(false)
        noteClosing()
      }}
      onClose={() => setIsOpen(false)}
      ExtraOverlayComponent={
        <>
          {ExtraOverlayComponent}
          {takesTouches && <ToastHost />}
          <HasteShield />
          <ThumbShield />
        </>
      }
    >
      {children}
    </ActionSheet>
  )
}

type HandleProps = { color: string; onPull: () => void }

const Handle = ({ color: tint, onPull }: HandleProps) => (
  <GestureDetector
    gesture={Gesture.Pan()
      .runOnJS(true)
      .activeOffsetY(4)
      .onEnd(({ translationY }) => translationY > 40 && onPull())}
  >
    <View style={styles.handle}>
      <View style={[styles.line, { backgroundColor: tint }]} />
    </View>
  </GestureDetector>
)

const styles = StyleSheet.create({
  untouchable: { pointerEvents: "none" },
  // Room for a thumb.
  handle: { alignItems: "center", paddingTop: 12, paddingBottom: 18 },
  line: { width: 48, height: 6, borderRadius: 3 },
})
