import { BlurView, type BlurViewProps } from "expo-blur"
import { useEffect, useState } from "react"
import { AccessibilityInfo, Platform, StyleSheet, View } from "react-native"
import { initialWindowMetrics } from "react-native-safe-area-context"

/** Keeps an iPhone's clock readable over a picture. */
export const StatusBarBlurBackground = ({ style, ...rest }: BlurViewProps) => {
  const [isPlain, setIsPlain] = useState(false)
  useEffect(() => {
    if (Platform.OS !== "ios") return
    AccessibilityInfo.isReduceTransparencyEnabled().then(setIsPlain, () => {})
  }, [])

  if (Platform.OS !== "ios") return null
  return isPlain ? (
    <View style={[styles.strip, styles.plain, style]} {...rest} />
  ) : (
    <BlurView tint="light" intensity={25} style={[styles.strip, style]} {...rest} />
  )
}

const styles = StyleSheet.create({
  strip: { position: "absolute", top: 0, start: 0, end: 0, height: initialWindowMetrics?.insets.top },
  plain: { backgroundColor: "rgba(140, 140, 140, 0.3)" },
})
