import { districts } from "./seed/clients"
import { dice, turn } from "./seed/random"

// The town in which the seeded clients live, as a map service would draw it: streets that bend a little, avenues and
// parks around the real places of the districts. Everything else is made up.
const west = 35.82
const south = 31.92
const step = { longitude: 0.0018, latitude: 0.0015 }
const columns = 112
const rows = 90

const avenues = [
  ["Olive Avenue", "جادة الزيتون"],
  ["Station Avenue", "جادة المحطة"],
  ["Market Avenue", "جادة السوق"],
  ["Spring Avenue", "جادة الربيع"],
  ["Pine Avenue", "جادة الصنوبر"],
] as const
/** Every eighth street is one. */
const isAvenue = (street: number) => street % 8 === 0

/** English and Arabic. Streets along the rows have numbers from 1, those that cross them from 101. */
const nameOf = (street: number, isCrossing = false): readonly [string, string] => {
  if (isAvenue(street)) return turn(avenues, street / 8 + (isCrossing ? 3 : 0))
  const number = street + (isCrossing ? 101 : 1)
  return [`Street ${number}`, `شارع ${number}`]
}

/** The corner of two streets: longitude and latitude. */
const corner = (column: number, row: number) =>
  [
    west + step.longitude * (column + 0.9 * Math.sin(row / 7) + 0.4 * Math.sin(column / 5 + row / 11)),
    south + step.latitude * (row + 0.9 * Math.sin(column / 9) + 0.4 * Math.sin(row / 6 + column / 13)),
  ].map((degrees) => Math.round(degrees * 1e5) / 1e5)

const upTo = (last: number) => Array.from({ length: last + 1 }, (_, index) => index)

/** The name of the street that runs along a place. */
export const streetAt = (latitude: number, longitude: number) => {
  const column = Math.round((longitude - west) / step.longitude)
  const distance = (row: number) => Math.abs((corner(column, row)[1] ?? 0) - latitude)
  return nameOf(upTo(rows).reduce((nearest, row) => (distance(row) < distance(nearest) ? row : nearest)))
}

const parks = upTo(25).map((index) => ({
  left: Math.floor(dice(index, 70) * (columns - 6)),
  bottom: Math.floor(dice(index, 71) * (rows - 6)),
  width: 1 + Math.floor(dice(index, 72) * 4),
  height: 1 + Math.floor(dice(index, 73) * 3),
}))
const isInPark = (column: number, row: number) =>
  parks.some(
    ({ left, bottom, width, height }) =>
      column > left && column < left + width && row > bottom && row < bottom + height,
  )

const feature = (type: string, coordinates: unknown, [name, arabic]: readonly string[] = []) => ({
  type: "Feature",
  properties: { name, "name:ar": arabic },
  geometry: { type, coordinates },
})

/** A street through its corners. Small ones have gaps here and there, and none runs through a park. */
const street = (corners: [column: number, row: number][], name: readonly string[], isWhole: boolean) => {
  const parts: number[][][] = [[]]
  for (const [column, row] of corners) {
    parts.at(-1)?.push(corner(column, row))
    if (!isWhole && (isInPark(column, row) || dice(column * 200 + row, 74) < 0.1)) parts.push([])
  }
  return feature(
    "MultiLineString",
    parts.filter((part) => part.length > 1),
    name,
  )
}

const streets = (isMain: boolean) => [
  ...upTo(rows)
    .filter((row) => isAvenue(row) === isMain)
    .map((row) =>
      street(
        upTo(columns).map((column) => [column, row]),
        nameOf(row),
        isMain,
      ),
    ),
  ...upTo(columns)
    .filter((column) => isAvenue(column) === isMain)
    .map((column) =>
      street(
        upTo(rows).map((row) => [column, row]),
        nameOf(column, true),
        isMain,
      ),
    ),
]

const greens = parks.map(({ left, bottom, width, height }) =>
  feature("Polygon", [
    [
      ...upTo(width).map((column) => corner(left + column, bottom)),
      ...upTo(height).map((row) => corner(left + width, bottom + row)),
      ...upTo(width).map((column) => corner(left + width - column, bottom + height)),
      ...upTo(height).map((row) => corner(left, bottom + height - row)),
    ],
  ]),
)

const source = (features: unknown[]) => ({ type: "geojson", data: { type: "FeatureCollection", features } })
/** A line's width, which doubles with each zoom level. */
const width = (atZoom14: number) => [
  "interpolate",
  ["exponential", 2],
  ["zoom"],
  10,
  0.6,
  14,
  atZoom14,
  18,
  atZoom14 * 10,
]
const line = (id: string, from: string, minzoom: number, color: string, wide: number) => ({
  id,
  type: "line",
  source: from,
  minzoom,
  layout: { "line-cap": "round", "line-join": "round" },
  paint: { "line-color": color, "line-width": width(wide) },
})
const label = (id: string, from: string, minzoom: number, layout: object, color: string) => ({
  id,
  type: "symbol",
  source: from,
  minzoom,
  layout: { "text-field": "{name}", "text-font": ["Cairo-SemiBold"], ...layout },
  paint: { "text-color": color, "text-halo-color": "#FFFFFF", "text-halo-width": 1.5 },
})
const along = { "symbol-placement": "line", "symbol-spacing": 300, "text-size": 12 }

/** A style in the MapLibre format that carries its own data. */
export const townMap = () => ({
  version: 8,
  sources: {
    parks: source(greens),
    streets: source(streets(false)),
    avenues: source(streets(true)),
    districts: source(
      districts.map(([name, arabic, latitude, longitude]) =>
        feature("Point", [longitude, latitude], [name, arabic]),
      ),
    ),
  },
  layers: [
    { id: "land", type: "background", paint: { "background-color": "#F3F0EA" } },
    { id: "parks", type: "fill", source: "parks", paint: { "fill-color": "#D3E8C8" } },
    line("street edges", "streets", 12.5, "#DDD8CE", 2.4),
    line("streets", "streets", 12.5, "#FFFFFF", 1.7),
    line("avenue edges", "avenues", 8, "#E5C78B", 5),
    line("avenues", "avenues", 8, "#FFE9B8", 4),
    label("street names", "streets", 15, along, "#6B6559"),
    label("avenue names", "avenues", 13, along, "#6B5A33"),
    label("districts", "districts", 10, { "text-size": 14, "text-padding": 12 }, "#45413A"),
  ],
})
