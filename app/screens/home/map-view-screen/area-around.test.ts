/*
 * Checks which points widen the area around a place, and when there is no area at all.
 */
import type { Position } from "../../../components/map"
import { areaAround } from "./area-around"

const pointAt = (coordinates: Position): GeoJSON.Feature => ({
  type: "Feature",
  properties: {},
  geometry: { type: "Point", coordinates },
})
/**
 * Listed out of order of distance, so that the function has to sort them.
 */
const points = [pointAt([35.93, 31.9]), pointAt([35.91, 31.9]), pointAt([35.9, 31.92]), pointAt([36, 32])]

test("the area reaches from the place to its nearest clients, and those who stand side by side have none", () => {
  // A degree of longitude is shorter than one of latitude.
  expect(areaAround([35.9, 31.9], 2, points)).toEqual([
    [35.9, 31.9],
    [35.91, 31.92],
  ])
  // The third nearest point moves only the east edge, from 35.91 to 35.93.
  expect(areaAround([35.9, 31.9], 3, points)?.[1]).toEqual([35.93, 31.92])
  // The spans are 0.0001 and 0.0005 degrees, both under the limit of 0.001.
  expect(areaAround([35.9, 31.9], 2, [pointAt([35.9001, 31.9]), pointAt([35.9, 31.9005])])).toBeUndefined()
})
