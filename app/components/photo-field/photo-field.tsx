/*
 * Draws a card that is either empty, with a button for the camera in it, or filled with a photo
 * that can be opened, replaced or removed. `PhotoField` renders with its parent and stores the
 * newest props in a ref. `PhotoCard` does the drawing and is memoized on the photo alone, so its
 * handlers go through that ref. The photo itself belongs to the parent: the buttons only call
 * back, and the card changes when a new `imageSource` arrives.
 */
import { memo, useRef } from "react"
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native"
import Animated, { type CSSTransitionProperties } from "react-native-reanimated"
import { translate } from "../../i18n"
import { color, shadows } from "../../theme"
import { Icon } from "../icon"
import { Photo } from "../photo"
import { Pressable } from "../pressable"
import { Text } from "../text"

/**
 * These size only the outer view. The coloured card inside keeps its own height.
 */
const viewPresets = {
  default: { width: "100%", height: 300 },
  square: { width: "100%", height: 200 },
} satisfies Record<string, ViewStyle>

type PhotoFieldProps = {
  /** What the photo is of, on the badge at the top. */
  name: string
  preset?: keyof typeof viewPresets
  /** Without it there is no photo yet. */
  imageSource?: { uri?: string }
  /** Takes a photo, the first one or another. */
  onCameraPress: () => void
  /** Removes the photo. */
  onClosePress?: () => void
  /** A tap on the photo itself. */
  onImagePress?: () => void
  /**
   * Applied after the preset, so it can override the width and height. With a photo, the bottom
   * margin of `withPhoto` wins over one given here.
   */
  style?: StyleProp<ViewStyle>
  /** Whether the photo can't be removed. */
  disabled?: boolean
  /** The colour of the empty card and of the icons. */
  color?: string
}

/** A card for one photo. */
export const PhotoField = (props: PhotoFieldProps) => {
  // `PhotoCard` renders again only for another photo, but its buttons have to call the latest callbacks.
  const latest = useRef(props)
  // Has to be set in each render, even when the card skips its own. If the parent passes a new
  // `onCameraPress` with the same `imageSource`, the card keeps its old handler, but that handler
  // reads the new callback from here.
  latest.current = props
  return (
    <PhotoCard
      {...props}
      onCameraPress={() => latest.current.onCameraPress()}
      onClosePress={() => latest.current.onClosePress?.()}
      onImagePress={props.onImagePress && (() => latest.current.onImagePress?.())}
    />
  )
}

/**
 * Compares the objects, not their addresses. A new object with the same `uri` renders the card
 * again, while a change within the same object goes unseen. Another name, colour, style or
 * `disabled` likewise shows only together with the next new `imageSource`.
 */
const imagePropsAreEqual = (before: PhotoFieldProps, now: PhotoFieldProps) =>
  before.imageSource === now.imageSource

const PhotoCard = memo(function PhotoCard({
  name,
  preset = "default",
  imageSource,
  onCameraPress,
  onClosePress,
  onImagePress,
  style,
  disabled,
  color: tint = color.purpleCard,
}: PhotoFieldProps) {
  // A missing source, a missing `uri` and an empty one all count as no photo. This one value
  // decides whether the photo and the button for removing it appear, which icon the camera button
  // has, and where that button stands.
  const hasPhoto = !!imageSource?.uri
  return (
    <View style={[viewPresets[preset] ?? viewPresets.default, style, hasPhoto && styles.withPhoto]}>
      <View style={[styles.card, { backgroundColor: tint }]}>
        {hasPhoto && (
          <Pressable
            role={onImagePress ? "button" : "img"}
            aria-label={name}
            disabled={!onImagePress}
            onPress={onImagePress}
            style={StyleSheet.absoluteFill}
          >
            <Photo address={imageSource.uri} cachePolicy="none" style={styles.photo} />
          </Pressable>
        )}
        <View style={styles.badge}>
          <Text numberOfLines={1} style={styles.name}>
            {name}
          </Text>
        </View>
        {hasPhoto && !disabled && (
          <Pressable
            role="button"
            aria-label={translate("common.delete")}
            hitSlop={12}
            onPress={onClosePress}
            style={styles.remove}
          >
            <Icon type="FontAwesome" name="times-circle" size={30} color={tint} />
          </Pressable>
        )}
        <Animated.View style={[styles.take, slide, hasPhoto && offPhoto]}>
          <Pressable
            role="button"
            aria-label={translate("photoScreen.takePhoto")}
            onPress={onCameraPress}
            style={({ pressed }) => [styles.takeButton, pressed && styles.pressed]}
          >
            <Icon
              type={hasPhoto ? "Feather" : "FontAwesome"}
              name={hasPhoto ? "edit-2" : "plus-circle"}
              size={28}
              color={tint}
            />
          </Pressable>
        </Animated.View>
      </View>
    </View>
  )
}, imagePropsAreEqual)

/**
 * The badge is raised by a tenth of this, so 21 of its height stand above the card.
 */
const cardHeight = 210

/**
 * The transform of 0 gives the transition a value to start from and to return to. `offPhoto` comes
 * later in the style list and replaces it, so the button glides down when a photo arrives and back
 * up when it is removed.
 */
const slide: CSSTransitionProperties & ViewStyle = {
  transform: [{ translateY: 0 }],
  transitionProperty: "transform",
  transitionDuration: 500,
  transitionTimingFunction: "ease-in-out",
}
/** The button then hangs over the lower edge of the card. */
const offPhoto: ViewStyle = { transform: [{ translateY: 85 }] }

/**
 * The camera button is 80 high and starts at 75, so it covers 75 to 155 of the card's 210. Moved
 * down by 85, it covers 160 to 240 and stands 30 below the card.
 */
const styles = StyleSheet.create({
  withPhoto: { marginBottom: "9%" },
  card: { width: "95%", height: cardHeight, alignSelf: "center", alignItems: "center", borderRadius: 20 },
  photo: { flex: 1, borderRadius: 20 },
  badge: {
    position: "absolute",
    top: -cardHeight / 10,
    minWidth: "40%",
    maxWidth: "75%",
    paddingVertical: 6,
    paddingHorizontal: 10,
    borderRadius: 20,
    backgroundColor: "white",
    boxShadow: shadows.card,
  },
  name: { fontSize: 16, color: color.dark, textAlign: "center" },
  remove: {
    position: "absolute",
    top: -10,
    end: 0,
    width: 30,
    height: 30,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 15,
    backgroundColor: color.light,
  },
  take: { position: "absolute", top: 75 },
  takeButton: {
    width: 80,
    height: 80,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 10,
    backgroundColor: "white",
    boxShadow: shadows.floating,
  },
  pressed: { opacity: 0.7 },
})
