import { createContext } from "react"
import type { LayoutRectangle } from "react-native"
import { typography } from "../../theme/typography"
import type { LayerProps, Margin, MarkerProps, Position } from "./types"

/** The background of the map's area until the map is drawn. */
export const paper = { flex: 1, backgroundColor: "#F5F3EE" } as const

/** The tap area reaches this far around the finger. */
export const tapRadius = 10

/** The source that a layer belongs to. */
export const SourceId = createContext("")

export const pause = (duration = 0) => new Promise((resolve) => setTimeout(resolve, duration))

/** West, south, east, north. */
export const boundsOf = ([one, other]: readonly [Position, Position]): [number, number, number, number] => [
  Math.min(one[0], other[0]),
  Math.min(one[1], other[1]),
  Math.max(one[0], other[0]),
  Math.max(one[1], other[1]),
]

export const sidesOf = (margin: Margin) =>
  typeof margin === "number" ? { top: margin, right: margin, bottom: margin, left: margin } : margin

/** How far the middle of a marker's content lies from its coordinates. */
export const offsetOf = (
  { x, y }: NonNullable<MarkerProps["anchor"]>,
  { width, height }: Pick<LayoutRectangle, "width" | "height">,
): [number, number] => [(0.5 - x) * width, (0.5 - y) * height]

/** Labels are written in the application's typeface, which every phone has, whatever the map service offers. */
export const withLabelFont = (layer: LayerProps): LayerProps =>
  layer.type === "symbol" && layer.layout?.["text-field"]
    ? { ...layer, layout: { "text-font": [typography.thin], ...layer.layout } }
    : layer

/** A feature in several layers, or on the border of two tiles, is found several times. */
export const eachOnce = (features: GeoJSON.Feature[]) => [
  ...new Map(
    features.map((feature) => [`${feature.id} ${feature.properties?.cluster_id}`, feature] as const),
  ).values(),
]
