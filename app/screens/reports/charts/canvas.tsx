/*
 * Gives the charts a common drawing surface, text style and short number format, so that they
 * differ only in what they draw.
 */
import type { ComponentProps, ReactNode } from "react"
import { StyleSheet, View } from "react-native"
import Svg, { Text as SvgText } from "react-native-svg"
import { color, typography } from "../../../theme"

type CanvasProps = { width: number; height: number; children: ReactNode }

/** Charts are drawn from left to right in every language. */
export const Canvas = ({ width, height, children }: CanvasProps) => (
  <View style={[styles.canvas, { width, height }]}>
    <Svg width={width} height={height}>
      {children}
    </Svg>
  </View>
)

/**
 * The given props come last, so a chart can replace each default, such as the fill.
 */
export const Label = (props: ComponentProps<typeof SvgText>) => (
  <SvgText fontFamily={typography.primary} fontSize={11} fill={color.palette.grey_600} {...props} />
)

/** A number for an axis, rounded to three digits. */
export const inShort = (value: number) => {
  // Rounding comes before the choice of the unit: 999,600 becomes 1,000,000 and then "1M", not
  // "1000k". Likewise, 12,345 becomes "12.3k".
  const rounded = Number(value.toPrecision(3))
  if (rounded >= 1_000_000) return `${rounded / 1_000_000}M`
  return rounded >= 1000 ? `${rounded / 1000}k` : `${rounded}`
}

const styles = StyleSheet.create({ canvas: { direction: "ltr", overflow: "hidden" } })
