/*
 * Draws values as slices of a circle, with a legend of names and percentages below. Negative
 * values are first raised to zero, and both the slices and the legend use these sizes, matched to
 * `data` by index. The slices are laid clockwise from the top, each beginning where the one before
 * ended. A value of zero keeps its legend entry with 0%. Percentages are rounded one by one, so
 * three equal slices show 33% each.
 */
import { memo } from "react"
import { StyleSheet, View } from "react-native"
import { Circle, Path } from "react-native-svg"
import { Text } from "../../../components/text"
import { Canvas } from "./canvas"

/**
 * `name` is also the React key of the slice and of its legend entry, so it must be unique within
 * the data.
 */
type Slice = {
  name: string
  /** The size of the slice, in the same unit as the others. */
  population: number
  color: string
  legendFontColor: string
  legendFontSize: number
}

const side = 200
const radius = side / 2
const full = 2 * Math.PI
/** A point on the edge, clockwise from the top. */
const edge = (share: number) =>
  `${(radius + radius * Math.sin(share * full)).toFixed(2)} ${(radius - radius * Math.cos(share * full)).toFixed(2)}`

/** A pie chart with the names of its slices. */
export const PieChartModal = memo(function PieChartModal({ data }: { data: readonly Slice[] }) {
  // More can be returned than sold: a negative value has no slice.
  const sizes = data.map(({ population }) => Math.max(population, 0))
  // If all sizes are zero, the whole is 1, so that each share is 0 instead of the result of 0 / 0.
  const whole = sizes.reduce((sum, size) => sum + size, 0) || 1
  // The sum of the shares drawn so far, as a part of 1. It starts again at each render, and the
  // slices have to be mapped in order.
  let share = 0
  return (
    <View style={styles.chart}>
      <Canvas width={side} height={side}>
        {data.map(({ name, color }, index) => {
          const from = share
          const own = (sizes[index] ?? 0) / whole
          share += own
          // An SVG arc that ends where it starts draws nothing, so a slice that fills the pie is
          // drawn as a circle.
          if (own > 0.9999) return <Circle key={name} cx={radius} cy={radius} r={radius} fill={color} />
          // The first flag picks the longer way around for more than half of the circle, the
          // second one goes clockwise. A first slice of 0.75 runs from "100.00 0.00" to "0.00
          // 100.00" with the flag 1; with 0, the arc would bulge the wrong way.
          const arc = `A${radius} ${radius} 0 ${own > 0.5 ? 1 : 0} 1 ${edge(share)}`
          return <Path key={name} d={`M${radius} ${radius}L${edge(from)}${arc}Z`} fill={color} />
        })}
      </Canvas>
      <View style={styles.legend}>
        {data.map(({ name, color, legendFontColor, legendFontSize }, index) => (
          <View key={name} style={styles.entry}>
            <View style={[styles.dot, { backgroundColor: color }]} />
            <Text
              numberOfLines={1}
              style={[styles.name, { fontSize: legendFontSize, color: legendFontColor }]}
            >
              {name}
            </Text>
            <Text style={{ fontSize: legendFontSize }}>
              {`${Math.round((100 * (sizes[index] ?? 0)) / whole)}%`}
            </Text>
          </View>
        ))}
      </View>
    </View>
  )
})

const styles = StyleSheet.create({
  chart: { alignItems: "center", gap: 16, paddingVertical: 16 },
  legend: { flexDirection: "row", flexWrap: "wrap", columnGap: 24, paddingHorizontal: 16 },
  entry: { flexDirection: "row", alignItems: "center", gap: 8, width: "45%", flexGrow: 1, minHeight: 28 },
  dot: { width: 10, height: 10, borderRadius: 5 },
  name: { flex: 1 },
})
