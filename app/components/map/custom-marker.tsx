import { memo, type RefObject, useMemo } from "react"
import { GeoJsonSource, Images, Layer, type MapHandle, type Position } from "../../platform/map"
import { images } from "../images"

type CustomMarkerProps = {
  longitude: number
  latitude: number
  markerColor: string
  camera: RefObject<MapHandle | null>
  /** Identifies the marker on its map: two markers can't have the same target. */
  target: "myLocation" | "client"
}

/** The representative or the selected client on the map. A press moves the marker to the middle. */
export const CustomMarker = memo(function CustomMarker({
  longitude,
  latitude,
  markerColor,
  camera,
  target,
}: CustomMarkerProps) {
  const isPerson = target === "myLocation"
  const coordinates = useMemo<Position>(() => [longitude, latitude], [longitude, latitude])
  const point = useMemo<GeoJSON.Feature>(
    () => ({ type: "Feature", properties: { icon: "pin" }, geometry: { type: "Point", coordinates } }),
    [coordinates],
  )
  const pictures = useMemo(
    () => ({ [target]: { source: isPerson ? images.circle : images.marker, isTinted: true } }),
    [target, isPerson],
  )
  return (
    <>
      <Images images={pictures} />
      <GeoJsonSource
        id={target}
        data={point}
        onPress={() => camera.current?.moveTo({ center: coordinates, duration: 600 })}
      >
        <Layer
          id={target}
          type="symbol"
          layout={{
            "icon-image": target,
            "icon-size": 0.6,
            "icon-allow-overlap": true,
            // The pin's tip is the place.
            "icon-anchor": isPerson ? "center" : "bottom",
          }}
          paint={{ "icon-color": markerColor }}
        />
      </GeoJsonSource>
    </>
  )
})
