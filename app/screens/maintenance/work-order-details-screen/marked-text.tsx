import { Text } from "../../../components/text"
import { color, typography } from "../../../theme"

/** Shows the text that the back office puts between "<*" and "*>" in bold. */
export const MarkedText = ({ text, isLight }: { text: string; isLight: boolean }) => (
  <Text style={[{ fontSize: 14, lineHeight: 21 }, isLight && { color: color.light }]}>
    {text.split(/<\*(.*?)\*>/).map((piece, place) =>
      place % 2 === 0 ? (
        piece
      ) : (
        <Text key={place} style={{ fontFamily: typography.bold, fontSize: 14, color: color.text }}>
          {piece}
        </Text>
      ),
    )}
  </Text>
)
