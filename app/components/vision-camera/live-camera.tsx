import { observer } from "mobx-react-lite"
import { useEffect, useRef, useState } from "react"
import { Image, StyleSheet, useWindowDimensions, View } from "react-native"
import { env } from "../../env"
import { translate } from "../../i18n"
import { useStores } from "../../models"
import { type CameraDevice, type CameraHandle, findCameras, type Photo } from "../../platform/camera"
import { device as phone } from "../../platform/device"
import { color } from "../../theme"
import { RoundButton } from "../round-button"
import { CaptureButton } from "./capture-button"
import { CONTENT_SPACING, SAFE_AREA_PADDING } from "./constants"
import { StatusBarBlurBackground } from "./status-bar-blur-background"
import { Viewfinder } from "./viewfinder"

type LiveCameraProps = {
  isActive: boolean
  onClose: () => void
  onMediaCaptured: (photo: Photo) => void
}

/** The live picture with the shutter button and the settings. */
export const LiveCamera = observer(function LiveCamera({
  isActive,
  onClose,
  onMediaCaptured,
}: LiveCameraProps) {
  const { networkInfoStore } = useStores()
  const [cameras, setCameras] = useState<CameraDevice[]>([])
  const [side, setSide] = useState<CameraDevice["side"]>("back")
  const [flash, setFlash] = useState<"off" | "on">("off")
  const [hdr, setHdr] = useState(false)
  const [isNight, setIsNight] = useState(false)
  const camera = useRef<CameraHandle>(null)
  const placeholder = usePlaceholder()

  useEffect(() => {
    // Without a camera, the picture stays empty, and the user can still close it.
    findCameras().then(setCameras, () => {})
  }, [])

  const device = cameras.find((found) => found.side === side)
  const canFlip = cameras.length > 1
  const flip = () => {
    if (canFlip) setSide(side === "back" ? "front" : "back")
  }

  return (
    <View style={styles.window}>
      {device && (
        <Viewfinder
          ref={camera}
          device={device}
          isActive={isActive}
          hdr={hdr && device.supportsHdr}
          lowLightBoost={isNight && device.supportsLowLightBoost}
          onDoubleTap={flip}
        />
      )}
      {phone.isEmulator && <Image source={{ uri: placeholder }} style={styles.placeholder} />}
      <CaptureButton
        camera={camera}
        onMediaCaptured={onMediaCaptured}
        flash={device?.hasFlash ? flash : "off"}
        mockDLUrl={placeholder}
        style={[styles.shutter, !networkInfoStore.isConnected && styles.aboveOfflineBar]}
      />
      <StatusBarBlurBackground />
      <RoundButton icon="close" label={translate("common.close")} onPress={onClose} style={styles.close} />
      <View style={styles.settings}>
        {canFlip && <RoundButton icon="camera-reverse" label={translate("camera.flip")} onPress={flip} />}
        {device?.hasFlash && (
          <RoundButton
            icon={flash === "on" ? "flash" : "flash-off"}
            label={translate("camera.flash")}
            isOn={flash === "on"}
            onPress={() => setFlash(flash === "off" ? "on" : "off")}
          />
        )}
        {device?.supportsHdr && (
          <RoundButton
            type="MaterialCommunityIcons"
            icon={hdr ? "hdr" : "hdr-off"}
            label={translate("camera.hdr")}
            isOn={hdr}
            onPress={() => setHdr(!hdr)}
          />
        )}
        {(isNight || device?.supportsLowLightBoost) && (
          <RoundButton
            icon={isNight ? "moon" : "moon-outline"}
            label={translate("camera.nightMode")}
            isOn={isNight}
            onPress={() => setIsNight(!isNight)}
          />
        )}
      </View>
    </View>
  )
})

const placeholderColors = ["1abc9c", "2ecc71", "3498db", "9b59b6", "34495e", "e74c3c", "95a5a6"]

/** The address of a picture for simulated phones, which have no camera. */
const usePlaceholder = () => {
  const { width, height } = useWindowDimensions()
  const [shade] = useState(() => placeholderColors[Math.floor(Math.random() * placeholderColors.length)])
  return `${env.PLACEHOLDER_IMAGE_URL}/${Math.round(width)}x${Math.round(height)}/${shade}`
}

const styles = StyleSheet.create({
  window: { ...StyleSheet.absoluteFill, backgroundColor: color.dark },
  placeholder: { ...StyleSheet.absoluteFill, pointerEvents: "none" },
  shutter: { position: "absolute", alignSelf: "center", bottom: SAFE_AREA_PADDING.paddingBottom },
  aboveOfflineBar: { bottom: SAFE_AREA_PADDING.paddingBottom + 15 },
  close: { position: "absolute", top: SAFE_AREA_PADDING.paddingTop, start: SAFE_AREA_PADDING.paddingLeft },
  settings: {
    position: "absolute",
    top: SAFE_AREA_PADDING.paddingTop,
    end: SAFE_AREA_PADDING.paddingRight,
    gap: CONTENT_SPACING,
  },
})
