import { useFonts } from "expo-font"
import { type ReactNode, useEffect, useMemo, useState } from "react"
import { AppState, KeyboardAvoidingView, Platform, View } from "react-native"
import { GestureHandlerRootView } from "react-native-gesture-handler"
import {
  initialWindowMetrics,
  SafeAreaInsetsContext,
  SafeAreaProvider,
  useSafeAreaInsets,
} from "react-native-safe-area-context"
import { typefaces } from "../../theme"
import { ThumbShield } from "../haste-shield"
import { iconFonts } from "../icon"
import { SplashScreen } from "../splash-screen"
import { direction } from "../text/direction"
import { TextPrintout } from "../text-printout"
import { ToastHost } from "../toast"

const fonts = { ...typefaces, ...iconFonts }

/** Surrounds all screens: fonts, gestures, safe-area insets, writing direction and toasts. */
export const AppFrame = ({ children }: { children: ReactNode }) => {
  const [isLoaded, error] = useFonts(fonts)
  const isSeen = useSeen()
  // If the fonts can't be loaded, start without them.
  if (!isSeen || (!isLoaded && !error)) return <SplashScreen />
  return (
    <GestureHandlerRootView style={{ flex: 1 }}>
      <SafeAreaProvider initialMetrics={initialWindowMetrics}>
        <SteadyFoot>
          <View style={{ flex: 1 }} {...direction()}>
            <TextPrintout />
            {/* Since its windows reach behind the system's bars, Android doesn't make room for the
                keyboard itself. */}
            <KeyboardAvoidingView behavior="padding" enabled={Platform.OS === "android"} style={{ flex: 1 }}>
              {children}
            </KeyboardAvoidingView>
            <ThumbShield />
            <ToastHost />
          </View>
        </SteadyFoot>
      </SafeAreaProvider>
    </GestureHandlerRootView>
  )
}

/**
 * False while the application has no window yet, because the phone started it only to deliver a position. The
 * safe-area insets are reported only once: without a window they would be lost, and the screen would stay
 * empty.
 */
const useSeen = () => {
  const [isSeen, setIsSeen] = useState(initialWindowMetrics !== null)
  useEffect(() => {
    if (isSeen) return
    const look = () => setIsSeen(AppState.currentState === "active")
    look()
    const opening = AppState.addEventListener("change", look)
    return () => opening.remove()
  }, [isSeen])
  return isSeen
}

/**
 * Keeps the largest bottom inset. During the start, Android may report the height of its buttons, then 0, and
 * never correct it. The window doesn't rotate, so the buttons stay at the bottom.
 */
const SteadyFoot = ({ children }: { children: ReactNode }) => {
  const insets = useSafeAreaInsets()
  const [most, setMost] = useState(insets.bottom)
  if (insets.bottom > most) setMost(insets.bottom)
  const bottom = Platform.OS === "android" ? Math.max(most, insets.bottom) : insets.bottom
  const steady = useMemo(() => ({ ...insets, bottom }), [insets, bottom])
  return <SafeAreaInsetsContext.Provider value={steady}>{children}</SafeAreaInsetsContext.Provider>
}
