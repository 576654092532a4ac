import { type BarcodeType, CameraView } from "expo-camera"
import { useEffect, useRef, useState } from "react"
import { StyleSheet, View } from "react-native"
import Animated, { ZoomIn } from "react-native-reanimated"
import { initialWindowMetrics } from "react-native-safe-area-context"
import { permissions } from "../../platform/permissions"
import { color, typography } from "../../theme"
import { FullWindow } from "../full-window"
import { Pressable } from "../pressable"
import { Text } from "../text"

/** All types that the scanner can read. */
const barcodeTypes: BarcodeType[] = [
  "aztec",
  "codabar",
  "code39",
  "code93",
  "code128",
  "datamatrix",
  "ean8",
  "ean13",
  "itf14",
  "pdf417",
  "qr",
  "upc_a",
  "upc_e",
]

type BarCodeProps = {
  /** Receives the text of the first code. To read another one, mount a new scanner. */
  onBarCodeDeceted: (code: string) => void
  /** Closes the scanner, also while it waits for the permission. */
  hideMe: () => void
}

/** Reads one barcode with the camera, over the whole window. */
export const BarCode = ({ onBarCodeDeceted, hideMe }: BarCodeProps) => {
  const [permission, setPermission] = useState<"asking" | "granted" | "refused">("asking")
  const [isRead, setIsRead] = useState(false)
  const wasRead = useRef(false)
  useEffect(() => {
    permissions.camera.ask().then(
      (answer) => setPermission(answer === "granted" ? "granted" : "refused"),
      () => {},
    )
  }, [])

  const read = (code: string) => {
    // The camera may report another code before `isRead` stops it.
    if (wasRead.current) return
    wasRead.current = true
    setIsRead(true)
    onBarCodeDeceted(code)
  }

  return (
    <FullWindow onBack={hideMe}>
      <Animated.View entering={ZoomIn.duration(200)} style={styles.window}>
        {permission === "granted" ? (
          <>
            <CameraView
              barcodeScannerSettings={{ barcodeTypes }}
              onBarcodeScanned={isRead ? undefined : ({ data }) => read(data)}
              style={StyleSheet.absoluteFill}
            />
            <View style={styles.laser} />
            <View style={[styles.label, styles.guidance]}>
              <Text tx="salesOrderScreen.cameraMessage" style={styles.text} />
            </View>
          </>
        ) : (
          <Text style={styles.text}>
            {permission === "asking" ? "Requesting for camera permission" : "No access to camera"}
          </Text>
        )}
        <Pressable
          role="button"
          hitSlop={12}
          onPress={hideMe}
          style={({ pressed }) => [styles.label, styles.hide, pressed && styles.pressed]}
        >
          <Text tx="salesOrderScreen.touchHide" style={styles.text} />
        </Pressable>
      </Animated.View>
    </FullWindow>
  )
}

const styles = StyleSheet.create({
  window: {
    ...StyleSheet.absoluteFill,
    alignItems: "center",
    justifyContent: "center",
    backgroundColor: color.blackDark,
  },
  laser: {
    width: "80%",
    height: 2,
    backgroundColor: color.red,
    boxShadow: `0 0 8px 2px ${color.red}`,
  },
  text: { fontFamily: typography.thin, fontSize: 16, color: color.light, textAlign: "center" },
  /** Keeps a text readable over the camera's picture. */
  label: {
    position: "absolute",
    justifyContent: "center",
    paddingHorizontal: 20,
    borderRadius: 24,
    backgroundColor: "rgba(0, 0, 0, 0.6)",
  },
  // Below the phone's own camera hole, where it has one.
  guidance: { top: Math.max(30, (initialWindowMetrics?.insets.top ?? 0) + 8), marginHorizontal: 16 },
  hide: { bottom: 80, minHeight: 48 },
  pressed: { opacity: 0.6 },
})
