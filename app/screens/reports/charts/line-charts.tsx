/*
 * Draws a series of values as a line with a tinted area below it, over five horizontal grid lines.
 * The largest value sets a round step for the grid, and `yOf` and `xOf` turn values and indexes
 * into positions which the grid, the line, the dots and the labels share. `labels` must run
 * parallel to `data`, since both are placed by index.
 */
import { memo } from "react"
import { useWindowDimensions } from "react-native"
import { Circle, G, Line, Path } from "react-native-svg"
import { color } from "../../../theme"
import { Canvas, inShort, Label } from "./canvas"

type LineChartsProps = { data: readonly number[]; labels: readonly string[] }

const height = 220
/**
 * The margins around the plot: left for the numbers, above, below for the labels, and right.
 */
const [axis, top, foot, end] = [48, 16, 28, 16]
const lineCount = 4

/** The next larger round number. */
const roundUp = (value: number) => {
  // The value must be above zero, or the logarithm is of no use. The caller ensures it by passing
  // at least 1 / 4.
  const power = 10 ** Math.floor(Math.log10(value))
  // A value of 230 has the power 100, and 2.5 is the first step that reaches it: 250. For 700 even
  // 5 is too small, so 10 gives 1000. A value that is already round, such as 200, stays as it is.
  return (([1, 2, 2.5, 5].find((step) => step * power >= value) ?? 10) * power) as number
}

/** A value over time. If there are many labels, only some are shown. */
export const LineCharts = memo(function LineCharts({ data, labels }: LineChartsProps) {
  const { width } = useWindowDimensions()
  // With a highest value of 920, a quarter is 230 and the step 250, so the grid ends at 1000 and
  // the line stays below its top.
  const step = roundUp(Math.max(...data, 1) / lineCount)
  const bottom = height - foot
  const yOf = (value: number) => bottom - ((bottom - top) * Math.max(value, 0)) / (step * lineCount)
  // At least 1, since a single value would otherwise divide zero by zero. It then lies on the left
  // edge.
  const last = Math.max(data.length - 1, 1)
  const xOf = (index: number) => axis + ((width - axis - end) * index) / last
  const points = data.map((value, index) => `${xOf(index).toFixed(1)} ${yOf(value).toFixed(1)}`)
  const course = `M${points.join("L")}`

  // Leaves some 90 points for each label: a window 390 wide has room for three. Spread over 30
  // labels, they get the indexes 0, 15 and 29, so the first and the last are among them.
  const labelled = Math.min(labels.length, Math.floor((width - axis) / 90))
  const places = Array.from({ length: labelled }, (_, place) =>
    Math.round((place * (labels.length - 1)) / Math.max(labelled - 1, 1)),
  )
  return (
    <Canvas width={width} height={height}>
      {Array.from({ length: lineCount + 1 }, (_, line) => line * step).map((value) => (
        <G key={value}>
          <Line x1={axis} x2={width - end} y1={yOf(value)} y2={yOf(value)} stroke={color.line} />
          <Label x={axis - 6} y={yOf(value) + 4} textAnchor="end">
            {inShort(value)}
          </Label>
        </G>
      ))}
      <Path
        d={`${course}L${xOf(data.length - 1)} ${bottom}L${axis} ${bottom}Z`}
        fill={color.primary}
        fillOpacity={0.15}
      />
      <Path d={course} fill="none" stroke={color.primary} strokeWidth={2.5} strokeLinejoin="round" />
      {data.length <= 31 &&
        data.map((value, index) => (
          <Circle key={index} cx={xOf(index)} cy={yOf(value)} r={3.5} fill={color.primary} />
        ))}
      {places.map((index, place) => (
        <Label
          key={index}
          x={xOf(index)}
          y={height - 8}
          textAnchor={place === 0 ? "start" : index === labels.length - 1 ? "end" : "middle"}
        >
          {labels[index]}
        </Label>
      ))}
    </Canvas>
  )
})
