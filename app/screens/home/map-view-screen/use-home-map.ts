import { useMemo, useRef, useState } from "react"
import { useLoading } from "../../../components/loading"
import { isPlace, type MapHandle, type MapPress, type Position, positionOf } from "../../../components/map"
import { useNavigation } from "../../../components/navigating"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { location } from "../../../platform/location"
import type { Coordinates } from "../../../platform/location/types"
import { ifInsideGeofencing, showFailure, showToast } from "../../../utils"
import { goToGoogleMaps } from "../../../utils/location"
import { areaAround } from "./area-around"
import { useHomeLayout } from "./layout"

const zoomLevel = 16
/** How many of the nearest clients are shown when the representative asks for clients nearby. */
const nearCount = 12
/** The width of the map's visible area at `zoomLevel`, roughly. */
const shownMeters = 150

const collectionOf = (features: readonly GeoJSON.Feature[]): GeoJSON.FeatureCollection => ({
  type: "FeatureCollection",
  features: features as GeoJSON.Feature[], // The map doesn't change them.
})
const noPoints = collectionOf([])

/** The state and the actions of the home map. */
export const useHomeMap = () => {
  const { mapStore, visitStore } = useStores()
  const { navigate } = useNavigation()
  const map = useRef<MapHandle>(null)
  const isOpen = useRef(false)
  const { free } = useHomeLayout()
  const margin = useRef(free)
  margin.current = free
  /** Whether the visited client is being opened. */
  const { isLoading: isBusy, load } = useLoading()
  const [points, setPoints] = useState(noPoints)
  const shown = useRef(points)
  shown.current = points
  const [picked, setPicked] = useState<string>()
  // Looked up in `points`: the distance stays up to date, and a filter can exclude the client.
  const pickedPoint = points.features.find(
    (point): point is GeoJSON.Feature<GeoJSON.Point> =>
      picked !== undefined && String(point.id) === picked && point.geometry.type === "Point",
  )

  const actions = useMemo(() => {
    // A map that isn't open yet shows the place itself once it opens.
    const moveTo = async (place: Coordinates, zoom = zoomLevel) => {
      if (isOpen.current) await map.current?.moveTo({ center: positionOf(place), zoom, duration: 500 })
    }
    const showBoth = async (corners: readonly [Position, Position]) => {
      if (isOpen.current) await map.current?.fitBounds(corners, { margin: margin.current, duration: 500 })
    }

    const _fitBounds = async () => {
      // A client without a location is stored at 0, 0, in the ocean.
      const [one, other] = [mapStore.clientLocation, mapStore.myLocation].filter(isPlace)
      if (!one) return
      try {
        // If both are close together, fitting them would zoom in too far.
        if (!other || ifInsideGeofencing(one, other, shownMeters).isInsideGeofencing) await moveTo(one)
        else await showBoth([positionOf(one), positionOf(other)])
      } catch (error) {
        showFailure(error)
      }
    }

    const showPlace = () => {
      if (mapStore.selectedClient) return void _fitBounds()
      if (isOpen.current && mapStore.isLocated)
        void map.current?.moveTo({ center: positionOf(mapStore.myLocation) }).catch(() => {})
    }

    return {
      /** Shows the representative and the selected client together. */
      _fitBounds,
      /** Shows the selected client or, without one, the phone's position. */
      showPlace,
      onLoad() {
        isOpen.current = true
        showPlace()
      },

      /** Selects the client and shows the client on the map. Without an id, it opens the visited client. */
      updateSelectedClient: (clientId?: string) =>
        load(async () => {
          await mapStore._updateSelectedClient(clientId)
          // First, since the client's screen needn't wait for the map.
          if (!clientId) navigate("clientScreen")
          await _fitBounds()
        }),

      _flyToMyLocation() {
        if (mapStore.selectedClient) void _fitBounds()
        else moveTo(mapStore.myLocation).catch(() => {})
      },

      async _clearSelectedClient() {
        const here = mapStore.myLocation
        try {
          // A running visit keeps its geofence, even if another client was selected.
          if (!visitStore.currentVisitData.visitId) await location.removeGeofence()
          mapStore.resetStore()
          await moveTo(here)
        } catch (error) {
          showFailure(error, 10_000)
        }
      },

      _handleOnStartVisit() {
        if (!visitStore.canPressStart || visitStore.currentVisitData.visitTime) return
        visitStore.updateCanPressStart(false)
        navigate("clientScreen")
        visitStore.startVisit().catch(() => visitStore.updateCanPressStart(true))
      },

      async _handleMapPress() {
        const { clientLocation, myLocation } = mapStore
        if (!isPlace(clientLocation))
          return showToast(translate("common.locationError"), null, 2000, "warning")
        try {
          await goToGoogleMaps({ source: myLocation }, { destination: clientLocation })
        } catch (error) {
          showFailure(error, 1500)
        }
      },

      async switchNearBy() {
        try {
          await mapStore.enabledDisabledNearBy()
          if (mapStore.selectedClient) return
          const clients = (await mapStore.getNearByClientsFromRealm()) ?? []
          const area = areaAround(positionOf(mapStore.myLocation), nearCount, clients)
          if (area) await showBoth(area)
        } catch (error) {
          showFailure(error)
        }
      },

      /** Called each time the map has stopped moving. */
      async updateClusters() {
        try {
          const features = await mapStore.getNearByClientsFromRealm()
          if (!features) return
          const found = collectionOf(features)
          // Unchanged points are the same array, and needn't be drawn again.
          setPoints((before) => (before.features === found.features ? before : found))
        } catch (error) {
          showFailure(error)
        }
      },

      async onMarkerSelected({ features: [feature, another], coordinates }: MapPress) {
        const isOne = feature?.geometry.type === "Point" && !another
        const point = isOne ? (feature as GeoJSON.Feature<GeoJSON.Point>) : undefined
        if (point && !point.properties?.cluster) return setPicked(String(point.id))
        // For a cluster, the map gives only its centre and its number of clients, who are the nearest ones.
        const middle = point?.geometry.coordinates as Position | undefined
        const area = middle && areaAround(middle, point?.properties?.point_count, shown.current.features)
        if (area) await showBoth(area)
        else {
          await map.current?.moveTo({ center: coordinates, duration: 600 })
          await map.current?.moveTo({ center: coordinates, zoom: zoomLevel + 2, duration: 500 })
        }
      },
    }
  }, [mapStore, visitStore, navigate, load])

  return { ...actions, map, isBusy, points, pickedPoint }
}
export type HomeMap = ReturnType<typeof useHomeMap>
