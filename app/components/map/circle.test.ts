import distance from "@turf/distance"
import { circleAround, drawnRadiusKm } from "./circle"

test.each([
  [200, 0.2],
  [240, 0.2],
  [250, 0.3],
  [349, 0.3],
])("a radius of %i m is drawn as %f km", (meters, drawn) => expect(drawnRadiusKm(meters)).toBe(drawn))

test("every corner of the drawn circle lies at its radius", () => {
  const { geometry } = circleAround([35.91, 31.95], 0.4)
  const [ring = []] = geometry.type === "Polygon" ? geometry.coordinates : []
  for (const corner of ring) expect(distance([35.91, 31.95], corner)).toBeCloseTo(0.4, 3)
  expect(ring[0]).toEqual(ring.at(-1))
})
