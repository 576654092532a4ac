import { useIsFocused } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { type RefObject, useEffect, useRef, useState } from "react"
import { StyleSheet } from "react-native"
import {
  CustomMarker,
  GeoFenceCircleShape,
  isPlace,
  type MapHandle,
  MapView,
  positionOf,
} from "../../../components/map"
import { useStores } from "../../../models"
import { Callout } from "./callout"
import { NearByPoints } from "./near-by-points"
import type { HomeMap } from "./use-home-map"

type OnMap = { home: HomeMap }

/** How long the map waits for a position at which it can open, in milliseconds. */
const patienceMs = 700
/** Enough for the rest of the screen to be drawn first. */
const momentMs = 50

/** The map takes longest to open, so it is mounted after the rest of the screen. */
export const HomeMapView = observer(function HomeMapView({ home }: OnMap) {
  const { isLocated } = useStores().mapStore
  const isFocused = useIsFocused()
  const [isWanted, setIsWanted] = useState(false)
  useEffect(() => {
    if (isWanted || !isFocused) return
    const wait = setTimeout(() => setIsWanted(true), isLocated ? momentMs : patienceMs)
    return () => clearTimeout(wait)
  }, [isWanted, isFocused, isLocated])

  const { showPlace } = home
  useEffect(() => {
    if (isLocated) showPlace()
  }, [isLocated, showPlace])

  return isWanted && <OpenMap home={home} />
})

const OpenMap = observer(function OpenMap({ home }: OnMap) {
  const { mapStore, tagStore } = useStores()
  const [center] = useState(() => positionOf(mapStore.myLocation))
  // The clients on the map show their distance from here.
  const measuredFrom = mapStore.lastknownNearByLocation
  const { selectedTags } = tagStore
  // biome-ignore lint/correctness/useExhaustiveDependencies: each measuring changes the place, and each filter the clients
  useEffect(() => {
    void home.updateClusters()
  }, [home.updateClusters, measuredFrom, selectedTags])

  const isNearByShown = mapStore.showNearByClients && !mapStore.selectedClient
  return (
    <MapView
      ref={home.map}
      center={center}
      zoom={12}
      maxZoom={20}
      onLoad={home.onLoad}
      onIdle={home.updateClusters}
      style={StyleSheet.absoluteFill}
    >
      <Me map={home.map} />
      <SelectedClient home={home} />
      {isNearByShown && home.points.features.length > 0 && (
        <NearByPoints points={home.points} onMarkerSelected={home.onMarkerSelected} />
      )}
      {isNearByShown && home.pickedPoint && (
        <Callout updateSelectedClient={home.updateSelectedClient} selectedFeature={home.pickedPoint} />
      )}
    </MapView>
  )
})

const Me = observer(function Me({ map }: { map: RefObject<MapHandle | null> }) {
  const { myLocation } = useStores().mapStore
  if (!isPlace(myLocation)) return null
  return <CustomMarker {...myLocation} markerColor="#60A5FA" camera={map} target="myLocation" />
})

const SelectedClient = observer(function SelectedClient({ home }: OnMap) {
  const { clientGeoFenceRadius, clientLocation, selectedClient } = useStores().mapStore
  const { map, _fitBounds } = home
  const clientId = selectedClient?.client_id
  const isFocused = useIsFocused()
  const framed = useRef<string>(undefined)
  // Also for a client who was selected on another screen, as soon as the map is visible again.
  useEffect(() => {
    if (!isFocused || framed.current === clientId) return
    framed.current = clientId
    if (clientId) void _fitBounds()
  }, [clientId, isFocused, _fitBounds])

  if (!selectedClient || !isPlace(clientLocation)) return null
  return (
    <>
      <GeoFenceCircleShape coordinate={positionOf(clientLocation)} radius={clientGeoFenceRadius} />
      <CustomMarker {...clientLocation} markerColor="#10B981" camera={map} target="client" />
    </>
  )
})
