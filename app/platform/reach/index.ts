import { useRef } from "react"
import type { View } from "react-native"

// A phone goes by `aria-hidden` and `aria-modal` alone. Keys are a browser's matter.
export const useOutOfReach = (_isHidden: boolean) => useRef<View>(null)
export const useCover = () => useRef<View>(null)
