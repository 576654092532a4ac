import { Text } from "../../../components/text"
import type { TextWithLinesProps } from "./types"

/** A text that tells which lines it was laid out in. */
export const TextWithLines = ({ onLines, ...rest }: TextWithLinesProps) => (
  <Text {...rest} onTextLayout={({ nativeEvent }) => onLines(nativeEvent.lines.map(({ text }) => text))} />
)
