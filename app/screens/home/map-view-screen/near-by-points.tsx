/*
 * Draws the clients from one GeoJSON source, which merges close neighbours into clusters, with
 * three layers on top of it. A feature with a `point_count` is a cluster and gets a circle with
 * its number; one without gets a marker. Presses on the source go to `onMarkerSelected`, which has
 * to tell the two apart. `memo` skips redrawing as long as both props remain the same objects.
 */
import { memo } from "react"
import { images } from "../../../components/images"
import { GeoJsonSource, Images, Layer, type MapPress } from "../../../components/map"
import { color } from "../../../theme"

type NearByPointsProps = {
  points: GeoJSON.FeatureCollection
  onMarkerSelected: (press: MapPress) => unknown
}

/** Up to this zoom level, clients who are close together are shown as one circle with their number. */
const clusterZoom = 12.9
/**
 * The key is the name by which the layer's `icon-image` finds the picture, so the two must change
 * together. The object stays outside the component to remain the same at each render.
 */
const pictures = { marker: { source: images.marker } }

/** The clients on the map, each with a marker. */
export const NearByPoints = memo(function NearByPoints({ points, onMarkerSelected }: NearByPointsProps) {
  // In a `step` expression each number is the lower bound of the value after it. A cluster of 30
  // clients gets "#F59E0B" (from 25) and a radius of 20; one of 120 gets "#6366F1" (from 100) and
  // a radius of 30.
  return (
    <>
      <Images images={pictures} />
      <GeoJsonSource
        id="symbolLocationSource"
        data={points}
        cluster={{ radius: 20, maxZoom: clusterZoom }}
        onPress={onMarkerSelected}
      >
        <Layer
          id="pointCount"
          type="symbol"
          maxzoom={clusterZoom}
          filter={["has", "point_count"]}
          layout={{ "text-field": "{point_count}", "text-size": 12, "text-allow-overlap": true }}
          paint={{ "text-color": "#ffffff" }}
        />
        <Layer
          id="clusteredPoints"
          beforeId="pointCount"
          type="circle"
          maxzoom={clusterZoom}
          filter={["has", "point_count"]}
          paint={{
            "circle-color": [
              "step",
              ["get", "point_count"],
              "#8B5CF6",
              ...[10, "#EF4444", 25, "#F59E0B", 50, "#10B981", 75, "#3B82F6"],
              ...[100, "#6366F1", 200, "#8B5CF6", 350, "#EC4899"],
            ],
            "circle-radius": ["step", ["get", "point_count"], 20, 100, 30, 750, 40],
            "circle-opacity": 0.9,
            "circle-stroke-width": 0.5,
            "circle-stroke-color": color.primaryWhite,
          }}
        />
        <Layer
          id="singlePoint"
          type="symbol"
          filter={["!", ["has", "point_count"]]}
          layout={{
            "icon-image": "marker",
            "icon-size": 0.6,
            "icon-allow-overlap": true,
            "icon-anchor": "bottom",
          }}
        />
      </GeoJsonSource>
    </>
  )
})
