import { memo } from "react"
import { ScrollView, StyleSheet, useWindowDimensions } from "react-native"
import { G, Line, Rect } from "react-native-svg"
import { color } from "../../../theme"
import { Canvas, inShort, Label } from "./canvas"

type BarChartsProps = {
  data: readonly number[]
  /** One label for each value of `data`. */
  labels: readonly string[]
  chartColor?: string
}

const ink = "#4b4b4b"
const [top, foot, end] = [24, 84, 60]
const digitWidth = 6.5
const longest = 18
const short = (label: string) => (label.length > longest ? `${label.slice(0, longest)}…` : label)

/** A bar for each value, with its label below. The chart scrolls if it is wider than the window. */
export const BarCharts = memo(function BarCharts({ data, labels, chartColor = "#222f3e" }: BarChartsProps) {
  const window = useWindowDimensions()
  const width = window.width + 15 * labels.length
  const height = window.height / 2
  const highest = Math.max(...data, 0) || 1
  // In some currencies, amounts have many digits: none may be cut off.
  const axis = Math.max(64, highest.toFixed(2).length * digitWidth + 8)
  const bottom = height - foot
  const yOf = (value: number) => bottom - ((bottom - top) * Math.max(value, 0)) / highest
  const band = (width - axis - end) / data.length
  const lines = Array.from({ length: labels.length + 1 }, (_, line) => (highest * line) / labels.length)
  // With many lines, there isn't room for a number at each.
  const numbered = Math.ceil((16 * labels.length) / (bottom - top))

  return (
    <ScrollView horizontal style={[styles.chart, { height }]}>
      <Canvas width={width} height={height}>
        {lines.map((value, line) => (
          <G key={value}>
            <Line x1={axis} x2={width} y1={yOf(value)} y2={yOf(value)} stroke={color.line} />
            {line % numbered === 0 && (
              <Label x={axis - 6} y={yOf(value) + 4} textAnchor="end" fill={ink}>
                {value.toFixed(2)}
              </Label>
            )}
          </G>
        ))}
        {data.map((value, index) => {
          const middle = axis + band * (index + 0.5)
          return (
            <G key={`${index} ${labels[index]}`}>
              <Rect
                x={middle - band * 0.3}
                y={yOf(value)}
                width={band * 0.6}
                height={bottom - yOf(value)}
                rx={3}
                fill={chartColor}
              />
              <Label x={middle} y={yOf(value) - 6} textAnchor="middle" fill={ink}>
                {inShort(value)}
              </Label>
              <G transform={`translate(${middle - 4}, ${bottom + 16}) rotate(30)`}>
                <Label fill={ink}>{short(labels[index] ?? "")}</Label>
              </G>
            </G>
          )
        })}
      </Canvas>
    </ScrollView>
  )
})

const styles = StyleSheet.create({
  // The chart begins with the first bar in Arabic, too.
  chart: { flexGrow: 0, borderRadius: 16, backgroundColor: "white", direction: "ltr" },
})
