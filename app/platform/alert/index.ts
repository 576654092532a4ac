import { Alert, AppState } from "react-native"
import { noteClosing, notePress } from "../../utils/double-press"
import { inTurn } from "./in-turn"

// In the background, Android drops an alert without calling back: those queued behind it would never show.
const whenVisible = (show: () => void) => {
  if (AppState.currentState !== "background") return show()
  const subscription = AppState.addEventListener("change", (state) => {
    if (state !== "active") return
    subscription.remove()
    show()
  })
}

export const showAlert = inTurn(({ title, message, buttons, options }, closed) => {
  const answer: typeof closed = (button) => {
    notePress()
    closed(button)
    noteClosing()
  }
  whenVisible(() =>
    Alert.alert(
      title,
      message,
      buttons.map((button) => ({ ...button, onPress: () => answer(button) })),
      { cancelable: options.cancelable ?? false, onDismiss: () => answer() },
    ),
  )
})
