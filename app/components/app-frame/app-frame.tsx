import { useFonts } from "expo-font"
import type { ReactNode } from "react"
import { KeyboardAvoidingView, Platform, View } from "react-native"
import { GestureHandlerRootView } from "react-native-gesture-handler"
import { initialWindowMetrics, SafeAreaProvider } from "react-native-safe-area-context"
import { typefaces } from "../../theme"
import { iconFonts } from "../icon"
import { SplashScreen } from "../splash-screen"
import { direction } from "../text/direction"
import { TextPrintout } from "../text-printout"
import { ToastHost } from "../toast"

const fonts = { ...typefaces, ...iconFonts }

/** What every screen stands in: typefaces, gestures, safe edges, the writing direction, and toasts over it all. */
export const AppFrame = ({ children }: { children: ReactNode }) => {
  const [isLoaded, error] = useFonts(fonts)
  // A missing typeface is no reason to wait for ever.
  if (!isLoaded && !error) return <SplashScreen />
  return (
    <GestureHandlerRootView style={{ flex: 1 }}>
      <SafeAreaProvider initialMetrics={initialWindowMetrics}>
        <View style={{ flex: 1 }} {...direction()}>
          <TextPrintout />
          {/* Android no longer makes room for the keyboard itself since windows reach behind the system's bars. */}
          <KeyboardAvoidingView behavior="padding" enabled={Platform.OS === "android"} style={{ flex: 1 }}>
            {children}
          </KeyboardAvoidingView>
          <ToastHost />
        </View>
      </SafeAreaProvider>
    </GestureHandlerRootView>
  )
}
