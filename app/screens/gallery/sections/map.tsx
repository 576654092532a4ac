/*
 * Shows two maps: one with the phone's place, a client and the circle around that client, the
 * other with 800 made-up shops gathered into clusters. Both demos steer their map through a ref,
 * whose calls are skipped while no map is mounted. In the second, one source feeds three layers,
 * and the zoom decides which of them are drawn.
 */
import { type ReactNode, useRef, useState } from "react"
import { View } from "react-native"
import { Button } from "../../../components/button"
import { images } from "../../../components/images"
import {
  CustomMarker,
  GeoFenceCircleShape,
  GeoJsonSource,
  Images,
  Layer,
  type MapHandle,
  type MapPress,
  MapView,
  Marker,
  type Position,
} from "../../../components/map"
import { Text } from "../../../components/text"
import { color } from "../../../theme"
import { both, type Section } from "../section"

/**
 * Positions are longitude first, as in GeoJSON. CustomMarker takes the two numbers as separate
 * props, so index 0 goes to longitude and index 1 to latitude.
 */
const me: Position = [35.9106, 31.9539]
const client: Position = [35.9075, 31.9562]

const Frame = ({ children }: { children: ReactNode }) => <View style={{ height: 480 }}>{children}</View>

const VisitDemo = () => {
  const map = useRef<MapHandle>(null)
  const [center, setCenter] = useState("")
  // True from the first change of the region until the map is idle. Meanwhile the text below the
  // map shows an ellipsis instead of a centre that no longer holds.
  const [isMoving, setIsMoving] = useState(false)
  return (
    <>
      <Frame>
        <MapView
          ref={map}
          center={me}
          zoom={15}
          maxZoom={20}
          onRegionChanging={() => setIsMoving(true)}
          onIdle={async () => {
            // Cleared before the wait for the centre, so the previous centre may show for a
            // moment. If the map is gone by then, the empty list gives an empty text; otherwise it
            // reads like "35.9106, 31.9539".
            setIsMoving(false)
            setCenter(
              ((await map.current?.getCenter()) ?? []).map((degrees) => degrees.toFixed(4)).join(", "),
            )
          }}
        >
          <CustomMarker
            longitude={me[0]}
            latitude={me[1]}
            markerColor="#60A5FA"
            camera={map}
            target="myLocation"
          />
          <GeoFenceCircleShape coordinate={client} radius={200} />
          <CustomMarker
            longitude={client[0]}
            latitude={client[1]}
            markerColor="#10B981"
            camera={map}
            target="client"
          />
        </MapView>
      </Frame>
      <Text testID="center">{isMoving ? "…" : center}</Text>
      <Button
        text="Both"
        onPress={() => map.current?.fitBounds([me, client], { margin: 130, duration: 500 })}
      />
      <Button text="Me" onPress={() => map.current?.moveTo({ center: me, zoom: 16, duration: 500 })} />
    </>
  )
}

// 800 shops around the town, the same at each opening.
const shops: GeoJSON.FeatureCollection = {
  type: "FeatureCollection",
  features: Array.from({ length: 800 }, (_, index) => ({
    type: "Feature",
    id: `shop-${index}`,
    properties: { name: `${both("Shop", "متجر")} ${index + 1}` },
    geometry: {
      type: "Point",
      coordinates: [
        me[0] + 0.06 * Math.sin(index * 12.9) * Math.cos(index * 0.37),
        me[1] + 0.05 * Math.sin(index * 78.2) * Math.cos(index * 0.53),
      ],
    },
  })),
}
/**
 * Kept outside the component so that each render passes the same object. The key "marker" is the
 * name that the "single" layer uses as its icon-image.
 */
const shopImages = { marker: { source: images.marker } }

const ClustersDemo = () => {
  const map = useRef<MapHandle>(null)
  // The shop whose callout is open. A press on a cluster leaves it as it is, so the callout stays
  // until another shop is picked.
  const [picked, setPicked] = useState<GeoJSON.Feature>()
  // Only a press that hits exactly one feature, and not a cluster, picks a shop. Otherwise the map
  // moves to zoom 16, well past 12.9 where clustering ends, so that the shops can be pressed one
  // by one.
  const press = ({ features, coordinates }: MapPress) => {
    if (features.length === 1 && !features[0]?.properties?.cluster) setPicked(features[0])
    else void map.current?.moveTo({ center: coordinates, zoom: 16, duration: 500 })
  }
  // The layers meet at zoom 12.9: numbers and circles below it, single pins from there on. A shop
  // outside any cluster is therefore not drawn at the opening zoom of 11. The circles come later
  // in the code but go beneath the numbers through beforeId. Their colour steps with the count:
  // the first up to 9 shops, the second from 10 to 24, the third from 25, so a cluster of 12 gets
  // "#EF4444".
  return (
    <Frame>
      <MapView ref={map} center={me} zoom={11} maxZoom={20}>
        <Images images={shopImages} />
        <GeoJsonSource id="shops" data={shops} cluster={{ radius: 20, maxZoom: 12.9 }} onPress={press}>
          <Layer
            id="count"
            type="symbol"
            maxzoom={12.9}
            filter={["has", "point_count"]}
            layout={{ "text-field": "{point_count}", "text-size": 12 }}
            paint={{ "text-color": "#ffffff" }}
          />
          <Layer
            id="clusters"
            type="circle"
            beforeId="count"
            maxzoom={12.9}
            filter={["has", "point_count"]}
            paint={{
              "circle-color": ["step", ["get", "point_count"], "#8B5CF6", 10, "#EF4444", 25, "#F59E0B"],
              "circle-radius": 20,
              "circle-opacity": 0.9,
            }}
          />
          <Layer
            id="single"
            type="symbol"
            minzoom={12.9}
            filter={["!", ["has", "point_count"]]}
            layout={{
              "icon-image": "marker",
              "icon-size": 0.6,
              "icon-anchor": "bottom",
              "icon-allow-overlap": true,
            }}
          />
        </GeoJsonSource>
        {picked?.geometry.type === "Point" && (
          <Marker
            id="callout"
            coordinates={picked.geometry.coordinates as Position}
            anchor={{ x: 0.5, y: 1.5 }}
          >
            <View style={{ backgroundColor: color.background, borderRadius: 4, padding: 12 }}>
              <Text testID="picked">{`${picked.properties?.name} · ${picked.id}`}</Text>
            </View>
          </Marker>
        )}
      </MapView>
    </Frame>
  )
}

export const mapSections: Section[] = [
  { title: "Map", Demo: VisitDemo },
  { title: "Map with many clients", Demo: ClustersDemo },
]
