import { useRef } from "react"
import type { View } from "react-native"

// On a phone, `aria-hidden` and `aria-modal` are enough. Only a browser has a keyboard focus to manage, too.
export const useOutOfReach = (_isHidden: boolean) => useRef<View>(null)
export const useCover = () => useRef<View>(null)
