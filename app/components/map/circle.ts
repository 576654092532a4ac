import type { Position } from "../../platform/map"

const corners = 64
const kmPerDegree = 111.195

/** More than one decimal can't be seen on the map. */
export const drawnRadiusKm = (meters: number) => Math.round(meters / 100) / 10

/** Map layers draw circles in units of the screen. A circle in kilometres has to be a polygon. */
export const circleAround = ([longitude, latitude]: Position, radiusKm: number): GeoJSON.Feature => {
  const height = radiusKm / kmPerDegree
  const width = height / Math.cos((latitude * Math.PI) / 180)
  const ring = Array.from({ length: corners + 1 }, (_, corner) => {
    const angle = ((corner % corners) / corners) * 2 * Math.PI
    return [longitude + width * Math.cos(angle), latitude + height * Math.sin(angle)]
  })
  return { type: "Feature", properties: {}, geometry: { type: "Polygon", coordinates: [ring] } }
}
