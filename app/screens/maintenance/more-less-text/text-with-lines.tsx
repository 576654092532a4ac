import { Text } from "../../../components/text"
import type { TextWithLinesProps } from "./types"

/** A text that reports the lines in which it was laid out. */
export const TextWithLines = ({ onLines, ...rest }: TextWithLinesProps) => (
  <Text {...rest} onTextLayout={({ nativeEvent }) => onLines(nativeEvent.lines.map(({ text }) => text))} />
)
