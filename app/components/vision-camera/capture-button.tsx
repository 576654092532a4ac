import { type RefObject, useState } from "react"
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native"
import { translate } from "../../i18n"
import type { CameraHandle, Photo } from "../../platform/camera"
import { device } from "../../platform/device"
import { files } from "../../platform/files"
import { color } from "../../theme"
import { isStorageFull } from "../../utils/storage-full"
import { showNotKept } from "../../utils/toast"
import { Pressable } from "../pressable"

type CaptureButtonProps = {
  camera: RefObject<CameraHandle | null>
  onMediaCaptured: (photo: Photo) => void
  flash: "off" | "on"
  /** The picture that a simulated iPhone, which has no camera, delivers instead. */
  mockDLUrl: string
  style?: StyleProp<ViewStyle>
}

/** The shutter button. After a shot that fails, the user can press again. */
export const CaptureButton = ({ camera, onMediaCaptured, flash, mockDLUrl, style }: CaptureButtonProps) => {
  const [isBusy, setIsBusy] = useState(false)

  const take = async () => {
    if (device.platform === "ios" && device.isEmulator) {
      return { path: await files.download(mockDLUrl, `${Date.now()}.jpg`) }
    }
    if (!camera.current) throw new Error("Camera ref is null!")
    return camera.current.takePhoto(flash)
  }

  const press = async () => {
    setIsBusy(true)
    const photo = await take().catch((error) => {
      // Other failures show no message: the next shot may succeed.
      if (isStorageFull(String(error))) showNotKept(error)
    })
    setIsBusy(false)
    if (photo) onMediaCaptured(photo)
  }

  return (
    <Pressable
      role="button"
      aria-label={translate("photoScreen.takePhoto")}
      aria-busy={isBusy}
      onPress={press}
      style={[styles.ring, style]}
    >
      {({ pressed }) => <View style={[styles.disc, (pressed || isBusy) && styles.pressed]} />}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  ring: {
    width: 80,
    height: 80,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 40,
    borderWidth: 4,
    borderColor: color.light,
    // Keeps the white button visible in front of a white wall.
    backgroundColor: "rgba(60, 60, 60, 0.4)",
    boxShadow: "0 0 4px rgba(0, 0, 0, 0.6)",
  },
  disc: { width: 60, height: 60, borderRadius: 30, backgroundColor: color.light },
  pressed: { opacity: 0.5, transform: [{ scale: 0.9 }] },
})
