import measure from "@turf/distance"
import type { Coordinates } from "./types"

export const distanceInMeters = (from: Coordinates, to: Coordinates) =>
  measure([from.longitude, from.latitude], [to.longitude, to.latitude], { units: "meters" })
