import type { Position } from "../../platform/map"

const corners = 64
const kmPerDegree = 111.195

/** One decimal is enough to see. */
export const drawnRadiusKm = (meters: number) => Math.round(meters / 100) / 10

/** Map layers draw circles of a size on the screen; one of a size on the ground is a polygon. */
export const circleAround = ([longitude, latitude]: Position, radiusKm: number): GeoJSON.Feature => {
  const height = radiusKm / kmPerDegree
  const width = height / Math.cos((latitude * Math.PI) / 180)
  const ring = Array.from({ length: corners + 1 }, (_, corner) => {
    const angle = ((corner % corners) / corners) * 2 * Math.PI
    return [longitude + width * Math.cos(angle), latitude + height * Math.sin(angle)]
  })
  return { type: "Feature", properties: {}, geometry: { type: "Polygon", coordinates: [ring] } }
}
