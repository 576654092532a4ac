import type { Position } from "../../../components/map"

/** In degrees, about 100 m. Zooming in doesn't separate clients who are closer together. */
const smallest = 0.001

/** The corners of the area with the `count` nearest points. Undefined if they are too close together. */
export const areaAround = (
  [longitude, latitude]: Position,
  count: number,
  features: readonly GeoJSON.Feature[],
): [Position, Position] | undefined => {
  const narrowing = Math.cos((latitude * Math.PI) / 180)
  const nearest = features
    .flatMap(({ geometry }) => (geometry.type === "Point" ? [geometry.coordinates as Position] : []))
    .map((place) => ({
      place,
      distance: Math.hypot((place[0] - longitude) * narrowing, place[1] - latitude),
    }))
    .sort((one, other) => one.distance - other.distance)
    .slice(0, count)

  let [west, south, east, north] = [longitude, latitude, longitude, latitude]
  for (const { place } of nearest) {
    west = Math.min(west, place[0])
    east = Math.max(east, place[0])
    south = Math.min(south, place[1])
    north = Math.max(north, place[1])
  }
  if (east - west < smallest && north - south < smallest) return undefined
  return [
    [west, south],
    [east, north],
  ]
}
