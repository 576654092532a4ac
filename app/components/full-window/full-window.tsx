import type { ReactNode } from "react"
import { KeyboardAvoidingView, Modal } from "react-native"
import { GestureHandlerRootView } from "react-native-gesture-handler"
import { direction } from "../text/direction"
import { ToastHost } from "../toast"

type FullWindowProps = {
  /** The back key, or another wish of the system to close. */
  onBack?: () => void
  children: ReactNode
}

/**
 * Lies over everything, headers and tabs too. Gestures, writing direction, toasts and the room for the keyboard are in
 * it as below it.
 */
export const FullWindow = ({ onBack, children }: FullWindowProps) => (
  <Modal transparent statusBarTranslucent onRequestClose={onBack}>
    <GestureHandlerRootView style={{ flex: 1 }} {...direction()}>
      <KeyboardAvoidingView behavior="padding" style={{ flex: 1 }}>
        {children}
      </KeyboardAvoidingView>
      <ToastHost />
    </GestureHandlerRootView>
  </Modal>
)
