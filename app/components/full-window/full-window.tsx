import { type ReactNode, useEffect, useLayoutEffect } from "react"
import { KeyboardAvoidingView, Modal, Platform } from "react-native"
import { GestureHandlerRootView } from "react-native-gesture-handler"
import { FullWindowOverlay } from "react-native-screens"
import { takeBackKey } from "../../platform/back-key"
import { noteClosing } from "../../utils/double-press"
import { useEffectEvent } from "../../utils/effect-event"
import { HasteShield, ThumbShield } from "../haste-shield"
import { direction } from "../text/direction"
import { ToastHost } from "../toast"

type FullWindowProps = {
  /** Called for the back key, or when the system asks to close the window. */
  onBack?: () => void
  /** Whether it also has to show over an open dialog, sheet or camera. */
  isAboveAll?: boolean
  children: ReactNode
}

/**
 * Covers everything, also headers and tabs. It is a window of its own, so it needs its own gestures, writing
 * direction, toasts and room for the keyboard.
 */
export const FullWindow = ({ onBack, isAboveAll, children }: FullWindowProps) => {
  useEffect(() => noteClosing, [])
  // Until the system has drawn the window, it sends the back key to the screen below.
  const goBack = useEffectEvent(() => onBack?.())
  useLayoutEffect(() => takeBackKey(goBack), [])
  const content = (
    <GestureHandlerRootView style={{ flex: 1 }} {...direction()}>
      <KeyboardAvoidingView behavior="padding" style={{ flex: 1 }}>
        {children}
      </KeyboardAvoidingView>
      <HasteShield />
      <ThumbShield />
      <ToastHost />
    </GestureHandlerRootView>
  )
  // While an iPhone shows one modal, it never shows another that belongs to the screen below.
  if (isAboveAll && Platform.OS === "ios") return <FullWindowOverlay>{content}</FullWindowOverlay>
  return (
    <Modal transparent statusBarTranslucent onRequestClose={onBack}>
      {content}
    </Modal>
  )
}
