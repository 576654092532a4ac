import { useEffect, useRef, useState } from "react"
import { ActivityIndicator, Image, StyleSheet, View } from "react-native"
import { translate } from "../../i18n"
import { captureJpeg } from "../../platform/capture"
import { color } from "../../theme"
import { keepFile } from "../../utils/kept-files"
import { showNotKept } from "../../utils/toast"
import { RoundButton } from "../round-button"
import { type Brush, Sketch, type SketchHandle } from "../sketch"
import { SAFE_AREA_PADDING } from "./constants"
import { DrawingControls } from "./drawing-controls"
import { StatusBarBlurBackground } from "./status-bar-blur-background"

type MediaViewProps = {
  /** The photo's file. */
  path: string
  withDrawing: boolean
  /** Takes the photo again. */
  reCapture: () => void
  /** Receives the address of the confirmed picture. */
  handleCapturePress: (address: string) => void
  /** Called after a confirmed picture too. */
  onClose: () => void
}

/** Shows a photo that was just taken, to be drawn on, confirmed or taken again. */
export const MediaView = ({ path, withDrawing, reCapture, handleCapturePress, onClose }: MediaViewProps) => {
  const [isLoaded, setIsLoaded] = useState(false)
  const [isConfirming, setIsConfirming] = useState(false)
  const [brush, setBrush] = useState<Brush>({ color: "#457429", thickness: 5, opacity: 1 })
  const picture = useRef<View>(null)
  const sketch = useRef<SketchHandle>(null)
  const isOpen = useRef(false)
  useEffect(() => {
    isOpen.current = true
    return () => {
      isOpen.current = false
    }
  }, [])
  if (!path) return null

  const confirm = async () => {
    setIsConfirming(true)
    try {
      const shown = withDrawing ? await captureJpeg(picture, { quality: 1, name: "fileName-" }) : path
      const address = await keepFile(shown)
      // Drop the photo if the review was closed meanwhile, or a second press has already confirmed it.
      if (!isOpen.current) return
      handleCapturePress(address)
      isOpen.current = false
      onClose()
    } catch (error) {
      showNotKept(error)
      setIsConfirming(false)
    }
  }

  return (
    <View style={[styles.window, !isLoaded && styles.loading]}>
      <View ref={picture} collapsable={false} style={StyleSheet.absoluteFill}>
        <Image
          source={{ uri: path.startsWith("/") ? `file://${path}` : path }}
          testID="photo"
          onLoadEnd={() => setIsLoaded(true)}
          resizeMode="cover"
          style={styles.picture}
        />
        {withDrawing && <Sketch ref={sketch} brush={brush} label={translate("camera.photo")} />}
      </View>
      <RoundButton
        icon="close"
        size={35}
        label={translate("common.close")}
        onPress={onClose}
        style={styles.close}
      />
      <View style={[styles.actions, withDrawing && styles.aboveDrawingControls]}>
        <RoundButton
          type="MaterialCommunityIcons"
          icon="camera-retake"
          label={translate("camera.retake")}
          size={60}
          disabled={isConfirming}
          onPress={reCapture}
        />
        {isConfirming ? (
          <ActivityIndicator size={60} color={color.light} />
        ) : (
          <RoundButton
            icon="checkmark-circle"
            size={60}
            label={translate("common.confirm")}
            onPress={confirm}
          />
        )}
      </View>
      {withDrawing && <DrawingControls sketch={sketch} brush={brush} onChange={setBrush} />}
      <StatusBarBlurBackground />
    </View>
  )
}

const sideInset = 4

const styles = StyleSheet.create({
  window: { ...StyleSheet.absoluteFill, backgroundColor: color.dark },
  // Takes no touch before the photo has loaded: a drawing would be captured without it.
  loading: { opacity: 0, pointerEvents: "none" },
  picture: { width: "100%", height: "100%" },
  close: { position: "absolute", top: SAFE_AREA_PADDING.paddingTop, start: SAFE_AREA_PADDING.paddingLeft },
  actions: {
    position: "absolute",
    start: SAFE_AREA_PADDING.paddingLeft + sideInset,
    end: SAFE_AREA_PADDING.paddingRight + sideInset,
    bottom: SAFE_AREA_PADDING.paddingBottom,
    flexDirection: "row",
    justifyContent: "space-between",
  },
  aboveDrawingControls: { bottom: SAFE_AREA_PADDING.paddingBottom + 75 },
})
