import { Image, type ImageSourcePropType, type StyleProp, View, type ViewStyle } from "react-native"
import { color, typography } from "../../theme"
import { Icon, type IconType } from "../icon"
import { Pressable } from "../pressable"
import { Text } from "../text"

export const sizePresets = { default: 75 }
export const activityImageContainerPresets = { default: { height: 75, width: 75, borderRadius: 37.5 } }
export const activityImagePresets = { default: { height: 93.75, width: 93.75 } }
export const activityViewPresets = {
  default: { flexDirection: "column", alignItems: "center", marginVertical: 16 },
} satisfies Record<string, ViewStyle>

type Glyph = { name: string; type?: IconType }

type ActivityViewProps = {
  icon: Glyph | ImageSourcePropType
  title?: string
  /** The diameter of the tile. */
  size?: number
  preset?: keyof typeof sizePresets
  style?: StyleProp<ViewStyle>
  onPress?: () => void
  disabled?: boolean
  /** The picture fills the whole circle. */
  fillImage?: boolean
  backgroundColor?: string
  iconColor?: string
  borderColor?: string
}

const isGlyph = (icon: ActivityViewProps["icon"]): icon is Glyph => typeof icon === "object" && "name" in icon

/** A round tile with a title under it. */
export const ActivityView = ({
  icon,
  title,
  size,
  preset = "default",
  style,
  onPress,
  disabled,
  fillImage,
  backgroundColor,
  iconColor,
  borderColor,
}: ActivityViewProps) => {
  const diameter = size || sizePresets[preset]
  const inner = diameter / 1.25
  const pictureSide = fillImage ? diameter : inner
  const circle: ViewStyle = {
    ...activityImageContainerPresets[preset],
    width: diameter,
    height: diameter,
    borderRadius: diameter / 2,
    alignItems: "center",
    justifyContent: "center",
    overflow: "hidden",
    ...(borderColor && { borderWidth: 2, borderColor }),
  }

  return (
    <View style={[activityViewPresets[preset], !fillImage && { backgroundColor }]}>
      <Pressable
        role="button"
        aria-label={title}
        disabled={disabled}
        onPress={() => onPress?.()}
        style={fillImage ? circle : [style, circle, { backgroundColor: color.background }]}
      >
        {isGlyph(icon) ? (
          <Icon name={icon.name} type={icon.type} size={inner} color={iconColor} />
        ) : (
          <Image
            source={icon}
            style={[activityImagePresets[preset], { width: pictureSide, height: pictureSide }]}
          />
        )}
      </Pressable>
      <Text
        style={[
          { marginTop: 8, fontSize: 16 },
          fillImage ? { color: "black" } : { color: color.text, fontFamily: typography.light },
        ]}
      >
        {title}
      </Text>
    </View>
  )
}
