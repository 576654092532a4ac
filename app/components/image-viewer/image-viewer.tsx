import { useState } from "react"
import { ActivityIndicator, StyleSheet, useWindowDimensions } from "react-native"
import { Gesture, GestureDetector } from "react-native-gesture-handler"
import Animated, {
  clamp,
  FadeIn,
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from "react-native-reanimated"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { scheduleOnRN } from "react-native-worklets"
import { isRTL, translate } from "../../i18n"
import { color } from "../../theme"
import { FullWindow } from "../full-window"
import { Icon } from "../icon"
import { Photo } from "../photo"
import { RoundButton } from "../round-button"

type ImageViewerProps = {
  isVisible: boolean
  /** The addresses of the pictures, to be swiped through. */
  images: readonly string[]
  /** The index of the picture to begin with. */
  startIndex?: number
  /** Called for the close button, a tap beside the picture, and the back key. */
  onClose: () => void
}

/** Shows pictures over the whole window. They can be zoomed. */
export const ImageViewer = ({ isVisible, ...pictures }: ImageViewerProps) =>
  isVisible ? (
    <FullWindow onBack={pictures.onClose}>
      <Pictures {...pictures} />
    </FullWindow>
  ) : null

type View = { zoom: number; x: number; y: number }

const closest = 8
/** The zoom after a double tap. */
const closer = 2.5
/** How far a zoomed picture can be dragged beyond its edge. When released, it moves back. */
const overscroll = 500
const quickly = { duration: 200 }

const Pictures = ({ images, startIndex = 0, onClose }: Omit<ImageViewerProps, "isVisible">) => {
  const { width, height } = useWindowDimensions()
  const { top } = useSafeAreaInsets()
  const [index, setIndex] = useState(startIndex)
  const [isZoomed, setIsZoomed] = useState(false)

  const towardsNext = isRTL() ? -1 : 1
  /** The index of the shown picture; between two indexes during a swipe. */
  const place = useSharedValue(startIndex)
  const view = useSharedValue<View>({ zoom: 1, x: 0, y: 0 })
  /** The width divided by the height, for each loaded picture. */
  const ratios = useSharedValue<Record<number, number>>({})
  const start = useSharedValue({ zoom: 1, x: 0, y: 0, focalX: 0, focalY: 0, place: 0 })

  const sizeAt = (zoom: number) => {
    "worklet"
    const ratio = ratios.value[index] ?? width / height
    const shownWidth = Math.min(width, height * ratio) * zoom
    return { width: shownWidth, height: shownWidth / ratio }
  }
  /**
   * Limits a view so that a zoomed picture leaves no gap at the window's edge, or one of `beyond` at most.
   */
  const inside = ({ zoom, x, y }: View, beyond = 0): View => {
    "worklet"
    const size = sizeAt(zoom)
    const farthestX = Math.max(0, size.width - width) / 2 + beyond
    const farthestY = Math.max(0, size.height - height) / 2 + beyond
    return { zoom, x: clamp(x, -farthestX, farthestX), y: clamp(y, -farthestY, farthestY) }
  }

  const pan = Gesture.Pan()
    .maxPointers(1)
    .onStart(() => {
      start.value = { ...start.value, ...view.value, place: place.value }
    })
    .onUpdate(({ translationX, translationY }) => {
      const { zoom, x, y } = start.value
      if (zoom === 1) {
        const wished = start.value.place - (towardsNext * translationX) / width
        place.value = clamp(wished, -0.2, images.length - 0.8)
        return
      }
      view.value = inside({ zoom, x: x + translationX, y: y + translationY }, overscroll)
    })
    .onEnd(({ velocityX }) => {
      if (view.value.zoom > 1) {
        view.value = withTiming(inside(view.value), quickly)
        return
      }
      const before = Math.round(start.value.place)
      // A short, fast swipe also leads to the next picture.
      const wished = Math.round(place.value - (towardsNext * velocityX) / width / 5)
      const next = clamp(clamp(wished, before - 1, before + 1), 0, images.length - 1)
      place.value = withTiming(next, quickly)
      scheduleOnRN(setIndex, next)
    })

  const pinch = Gesture.Pinch()
    .onStart(({ focalX, focalY }) => {
      start.value = { ...start.value, ...view.value, focalX: focalX - width / 2, focalY: focalY - height / 2 }
    })
    .onUpdate(({ scale, focalX, focalY }) => {
      const { zoom, x, y, focalX: startX, focalY: startY } = start.value
      const next = clamp(zoom * scale, 0.7, closest)
      // Zooms around the point between the fingers.
      view.value = {
        zoom: next,
        x: focalX - width / 2 - ((startX - x) * next) / zoom,
        y: focalY - height / 2 - ((startY - y) * next) / zoom,
      }
    })
    .onEnd(() => {
      const zoom = Math.max(1, view.value.zoom)
      view.value = withTiming(inside({ ...view.value, zoom }), quickly)
      scheduleOnRN(setIsZoomed, zoom > 1)
    })

  const doubleTap = Gesture.Tap()
    .numberOfTaps(2)
    .onEnd(({ x, y }) => {
      const zoomsIn = view.value.zoom === 1
      const away = 1 - closer
      const near = { zoom: closer, x: (x - width / 2) * away, y: (y - height / 2) * away }
      view.value = withTiming(inside(zoomsIn ? near : { zoom: 1, x: 0, y: 0 }), quickly)
      scheduleOnRN(setIsZoomed, zoomsIn)
    })

  const tap = Gesture.Tap()
    .runOnJS(true)
    .onEnd((touch) => {
      const { zoom, x, y } = view.value
      const size = sizeAt(zoom)
      const isBeside =
        Math.abs(touch.x - width / 2 - x) > size.width / 2 ||
        Math.abs(touch.y - height / 2 - y) > size.height / 2
      if (isBeside) onClose()
    })

  const gestures = Gesture.Simultaneous(pan, pinch, Gesture.Exclusive(doubleTap, tap))
  return (
    <Animated.View entering={FadeIn.duration(150)} style={styles.window}>
      <GestureDetector gesture={gestures}>
        <Animated.View collapsable={false} style={StyleSheet.absoluteFill}>
          {[index - 1, index, index + 1]
            .filter((near) => near in images)
            .map((near) => (
              <Picture
                key={near}
                address={images[near]}
                isCurrent={near === index}
                // Full resolution only while zoomed in; otherwise no more pixels than the screen has.
                isWhole={near === index && isZoomed}
                left={towardsNext * width}
                place={near}
                shownPlace={place}
                view={view}
                onLoad={(ratio) => {
                  ratios.value = { ...ratios.value, [near]: ratio }
                }}
              />
            ))}
        </Animated.View>
      </GestureDetector>
      <RoundButton
        icon="close"
        size={28}
        label={translate("common.close")}
        onPress={onClose}
        style={[styles.close, { top: Math.max(25, top) }]}
      />
    </Animated.View>
  )
}

type PictureProps = {
  address: string | undefined
  isCurrent: boolean
  isWhole: boolean
  /** The distance from one picture to the next. */
  left: number
  place: number
  shownPlace: SharedValue<number>
  view: SharedValue<View>
  onLoad: (ratio: number) => void
}

const Picture = ({ address, isCurrent, isWhole, left, place, shownPlace, view, onLoad }: PictureProps) => {
  const [status, setStatus] = useState<"loading" | "shown" | "failed">("loading")
  const position = useAnimatedStyle(() => {
    const { zoom, x, y } = isCurrent ? view.value : { zoom: 1, x: 0, y: 0 }
    const away = (place - shownPlace.value) * left
    return { transform: [{ translateX: away + x }, { translateY: y }, { scale: zoom }] }
  })
  return (
    <Animated.View aria-hidden={!isCurrent} style={[styles.picture, position]}>
      <Photo
        address={address}
        contentFit="contain"
        allowDownscaling={!isWhole}
        onLoad={({ source }) => {
          onLoad(source.width / source.height)
          setStatus("shown")
        }}
        onError={() => setStatus("failed")}
        style={StyleSheet.absoluteFill}
      />
      {status === "loading" && <ActivityIndicator size="large" color={color.light} />}
      {status === "failed" && <Icon name="cloud-offline-outline" size={48} color={color.light} />}
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  window: { ...StyleSheet.absoluteFill, overflow: "hidden", backgroundColor: "rgba(0, 0, 0, 0.92)" },
  // Without `pointerEvents: "none"`, a browser would drag the picture itself along with the mouse.
  picture: {
    ...StyleSheet.absoluteFill,
    alignItems: "center",
    justifyContent: "center",
    pointerEvents: "none",
  },
  close: { position: "absolute", end: 25 },
})
