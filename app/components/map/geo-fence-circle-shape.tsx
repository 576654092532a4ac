import { useMemo } from "react"
import { GeoJsonSource, Layer, type Position } from "../../platform/map"
import { circleAround, drawnRadiusKm } from "./circle"

type GeoFenceCircleShapeProps = {
  coordinate: Position
  /** The radius of the circle, in metres. */
  radius: number
}

/** The area around a client in which a visit can take place. */
export const GeoFenceCircleShape = ({ coordinate, radius }: GeoFenceCircleShapeProps) => {
  const [longitude, latitude] = coordinate
  const circle = useMemo(
    () => circleAround([longitude, latitude], drawnRadiusKm(radius)),
    [longitude, latitude, radius],
  )
  return (
    <GeoJsonSource id="geofence" data={circle}>
      <Layer id="circleFill" type="fill" paint={{ "fill-color": "#ff0000", "fill-opacity": 0.3 }} />
    </GeoJsonSource>
  )
}
