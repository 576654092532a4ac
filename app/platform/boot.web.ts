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

// Otherwise the barcode reader fetches its program from a public server.
setZXingModuleOverrides({ locateFile: () => assetUri(require("zxing-wasm/reader/zxing_reader.wasm")) })
