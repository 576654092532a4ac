import { memo, useState } from "react"
import { type StyleProp, type TextStyle, View, type ViewStyle } from "react-native"
import { tailwindPalette, typography } from "../../theme"
import { Text } from "../text"

type ShowMoreTextProps = {
  text: string
  /** In characters. `MoreLessText` counts lines. */
  maxLength: number
  textStyle?: StyleProp<TextStyle>
  contentContainerStyle?: StyleProp<ViewStyle>
}

/** A text that shows its first characters and unfolds on demand. */
export const ShowMoreText = memo(function ShowMoreText({
  text,
  maxLength,
  textStyle,
  contentContainerStyle,
}: ShowMoreTextProps) {
  const [isExpanded, setIsExpanded] = useState(false)
  const isLong = text.length > maxLength
  return (
    <View style={contentContainerStyle}>
      {/* The whole text can be pressed, because "Read more" alone is too small for a thumb. */}
      <Text
        onPress={isLong ? () => setIsExpanded(!isExpanded) : undefined}
        style={[{ fontFamily: typography.primary, lineHeight: 19 }, textStyle]}
      >
        {isExpanded ? text : text.slice(0, maxLength)}
        {isLong && " "}
        {isLong && (
          <Text
            role="button"
            tx={isExpanded ? "assets.readLess" : "assets.readMore"}
            style={{ fontSize: 12, fontWeight: "bold", color: tailwindPalette.blue[500] }}
          />
        )}
      </Text>
    </View>
  )
})
