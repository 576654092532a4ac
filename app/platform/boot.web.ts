import "react-native-gesture-handler"
import { setZXingModuleOverrides } from "barcode-detector/ponyfill"
import { I18nManager } from "react-native"
import { assetUri } from "./asset"
import { readDirection } from "./locale/direction.web"

// In a browser, React Native always says left-to-right: tell it the truth before any library asks.
const isRTL = readDirection()
const direction = { isRTL, doLeftAndRightSwapInRTL: true }
Object.assign(I18nManager, direction, { getConstants: () => direction })
document.documentElement.dir = isRTL ? "rtl" : "ltr"
document.documentElement.lang = isRTL ? "ar" : "en"

/** What each key presses, beside real links and buttons: React Native leaves these to the browser, which knows only real ones. */
const pressedBy: Readonly<Record<string, string>> = {
  Enter: "div[role=link]",
  " ": "div:is([role=checkbox], [role=radio], [role=switch], [role=tab], [role=menuitem], [role=option])",
}
const pressByKey = (event: KeyboardEvent) => {
  const { key, target } = event
  const pressed = pressedBy[key]
  if (!pressed || !(target instanceof HTMLElement) || !target.matches(pressed)) return
  // What opens may take the focus, and would get the rest of the keystroke.
  event.preventDefault()
  event.stopPropagation()
  if (!event.repeat) target.click()
}
document.addEventListener("keydown", pressByKey, true)

// Otherwise the barcode reader fetches its program from a public server.
setZXingModuleOverrides({ locateFile: () => assetUri(require("zxing-wasm/reader/zxing_reader.wasm")) })
