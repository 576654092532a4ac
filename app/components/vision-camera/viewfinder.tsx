import { type Ref, useEffect, useMemo, useRef, useState } from "react"
import { StyleSheet, View } from "react-native"
import { Gesture, GestureDetector } from "react-native-gesture-handler"
import { type CameraDevice, type CameraHandle, CameraView } from "../../platform/camera"
import { MAX_ZOOM_FACTOR } from "./constants"

type ViewfinderProps = {
  ref: Ref<CameraHandle>
  device: CameraDevice
  isActive: boolean
  hdr: boolean
  lowLightBoost: boolean
  onDoubleTap: () => void
}

const within = ({ minZoom, maxZoom }: CameraDevice, zoom: number) =>
  Math.max(minZoom, Math.min(zoom, maxZoom, MAX_ZOOM_FACTOR))

/** The live picture. It keeps the zoom itself, so that a pinch doesn't render the controls again. */
export const Viewfinder = ({ device, onDoubleTap, ...camera }: ViewfinderProps) => {
  const { neutralZoom } = device
  const [wishedZoom, setWishedZoom] = useState(neutralZoom)
  useEffect(() => setWishedZoom(neutralZoom), [neutralZoom])
  const zoom = within(device, wishedZoom)

  const latest = useRef({ zoom, onDoubleTap })
  latest.current = { zoom, onDoubleTap }
  const zoomAtStart = useRef(zoom)
  const gestures = useMemo(() => {
    const pinch = Gesture.Pinch()
      .runOnJS(true)
      .onBegin(() => {
        zoomAtStart.current = latest.current.zoom
      })
      .onUpdate(({ scale }) => setWishedZoom(zoomAtStart.current * scale))
    const doubleTap = Gesture.Tap()
      .runOnJS(true)
      .numberOfTaps(2)
      .onEnd(() => latest.current.onDoubleTap())
    return Gesture.Race(pinch, doubleTap)
  }, [])

  return (
    <GestureDetector gesture={gestures}>
      <View collapsable={false} style={StyleSheet.absoluteFill}>
        <CameraView {...camera} device={device} zoom={zoom} style={StyleSheet.absoluteFill} />
      </View>
    </GestureDetector>
  )
}
