import type { StyleSpecification } from "@maplibre/maplibre-react-native"
import type { Position } from "./types"

const linesAround = ([longitude, latitude]: Position, step: number) =>
  Array.from({ length: Math.round(1 / step) + 1 }, (_, index) => index * step - 0.5).flatMap((offset) => [
    [
      [longitude + offset, latitude - 0.5],
      [longitude + offset, latitude + 0.5],
    ],
    [
      [longitude - 0.5, latitude + offset],
      [longitude + 0.5, latitude + offset],
    ],
  ])

const grid = (center: Position, step: number) => ({
  type: "geojson" as const,
  data: {
    type: "Feature" as const,
    properties: {},
    geometry: { type: "MultiLineString" as const, coordinates: linesAround(center, step) },
  },
})

/**
 * The map without streets: a plain background with fine lines every 200 m and strong ones every kilometre,
 * which show movement and distances. The lines reach half a degree, some 50 km, around the centre.
 */
export const plainStyle = (center: Position): StyleSpecification => ({
  version: 8,
  sources: { fine: grid(center, 0.002), strong: grid(center, 0.01) },
  layers: [
    { id: "paper", type: "background", paint: { "background-color": "#F5F3EE" } },
    { id: "fine", type: "line", source: "fine", minzoom: 13, paint: { "line-color": "#E7E2D8" } },
    {
      id: "strong",
      type: "line",
      source: "strong",
      minzoom: 10,
      paint: { "line-color": "#D8D1C3", "line-width": 1.5 },
    },
  ],
})
