import type { Coordinates } from "../../platform/location/types"
import type { Position } from "../../platform/map"

/** What has no place yet is at 0, 0. */
export const isPlace = ({ latitude, longitude }: Coordinates) => latitude !== 0 || longitude !== 0

export const positionOf = ({ latitude, longitude }: Coordinates): Position => [longitude, latitude]
