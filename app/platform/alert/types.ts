export type AlertButton = {
  text?: string
  style?: "default" | "cancel" | "destructive"
  onPress?: () => unknown
}
export type AlertOptions = {
  /** Whether the back button or a touch outside closes the alert; no button's action runs then. */
  cancelable?: boolean
  onDismiss?: () => unknown
}
export type AlertRequest = { title: string; message?: string; buttons: AlertButton[]; options: AlertOptions }

/** Puts one alert on the screen and tells when it has gone, with the button that was pressed. */
export type PresentAlert = (request: AlertRequest, closed: (pressed?: AlertButton) => void) => void
