import type { TextProps } from "react-native"

export type TextWithLinesProps = TextProps & { children: string; onLines: (lines: string[]) => void }
