import { useState } from "react"
import type { StyleProp, TextStyle } from "react-native"
import { Text } from "../../../components/text"
import { tailwindPalette, typography } from "../../../theme"
import { TextWithLines } from "./text-with-lines"

type MoreLessTextProps = { text: string; linesToShow: number; textStyle?: StyleProp<TextStyle> }

/** A long text of which only the first lines are shown, until the rest is asked for. */
export const MoreLessText = (props: MoreLessTextProps) => (
  // A new key for each text, so that its lines are measured again.
  <MeasuredText key={props.text} {...props} />
)

const MeasuredText = ({ text, linesToShow, textStyle }: MoreLessTextProps) => {
  const [lines, setLines] = useState<string[]>([])
  const [isExpanded, setIsExpanded] = useState(false)
  const cutText = lines.slice(0, linesToShow - 1).join("")
  const style = [{ fontFamily: typography.primary, lineHeight: 19 }, textStyle]

  if (!cutText) {
    return (
      <TextWithLines style={style} numberOfLines={linesToShow} ellipsizeMode="tail" onLines={setLines}>
        {text}
      </TextWithLines>
    )
  }
  if (lines.length < linesToShow) return <Text style={style}>{text}</Text>
  return (
    <Text style={style}>
      {isExpanded ? text : `${cutText.trimEnd()}...`}{" "}
      <Text
        role="button"
        tx={isExpanded ? "assets.readLess" : "assets.readMore"}
        style={[style, { fontWeight: "bold", color: tailwindPalette.blue[500] }]}
        onPress={() => setIsExpanded(!isExpanded)}
      />
    </Text>
  )
}
