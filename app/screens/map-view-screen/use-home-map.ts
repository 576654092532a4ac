import { useCallback, useMemo, useRef, useState } from "react"
import { isPlace, type MapHandle, type MapPress, type Position, positionOf } from "../../components/map"
import { translate } from "../../i18n"
import { useStores } from "../../models"
import { location } from "../../platform/location"
import { navigate } from "../../platform/navigate"
import { showFailure, showToast } from "../../utils"
import { goToGoogleMaps } from "../../utils/location"

const zoomLevel = 16

const collectionOf = (features: readonly GeoJSON.Feature[]): GeoJSON.FeatureCollection => ({
  type: "FeatureCollection",
  features: features as GeoJSON.Feature[], // Nobody changes them.
})
const noPoints = collectionOf([])

/** What a person does on the home map. */
export const useHomeMap = () => {
  const { mapStore, visitStore } = useStores()
  const map = useRef<MapHandle>(null)
  /** The visited client is being opened. */
  const [isBusy, setIsBusy] = useState(false)
  const [points, setPoints] = useState(noPoints)
  const [pickedPoint, setPickedPoint] = useState<GeoJSON.Feature<GeoJSON.Point>>()

  const actions = useMemo(() => {
    const moveTo = (center: Position) =>
      map.current?.moveTo({ center, zoom: zoomLevel, duration: 500 }).catch(() => {})

    const _fitBounds = async () => {
      const { clientLocation, myLocation } = mapStore
      // Without a place of his own, the client would be in the ocean.
      if (!isPlace(clientLocation)) return moveTo(positionOf(myLocation))
      try {
        await map.current?.fitBounds([positionOf(myLocation), positionOf(clientLocation)], {
          margin: 130,
          duration: 500,
        })
      } catch (error) {
        showFailure(error)
      }
    }

    return {
      /** Shows where the representative and the selected client are. */
      _fitBounds,

      /** Selects the client and shows him on the map; without an id, opens the one who is being visited. */
      async updateSelectedClient(clientId?: string) {
        setIsBusy(true)
        try {
          await mapStore._updateSelectedClient(clientId)
          await _fitBounds()
          if (!clientId) navigate("clientScreen")
        } catch (error) {
          showFailure(error)
        }
        setIsBusy(false)
      },

      _flyToMyLocation: () =>
        mapStore.selectedClient ? void _fitBounds() : void moveTo(positionOf(mapStore.myLocation)),

      async _clearSelectedClient() {
        const here = positionOf(mapStore.myLocation)
        try {
          // A running visit keeps its geofence, whoever is looked at.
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

      /** Each time the map comes to rest. */
      async updateClusters() {
        if (!mapStore.showNearByClients) return
        try {
          const features = await mapStore.getNearByClientsFromRealm()
          if (!features) return
          const found = collectionOf(features)
          // Unchanged points are the same list, and needn't be drawn anew.
          setPoints((shown) => (shown.features === found.features ? shown : found))
        } catch (error) {
          showFailure(error)
        }
      },

      async onMarkerSelected({ features: [feature, another], coordinates }: MapPress) {
        if (feature?.geometry.type === "Point" && !another && !feature.properties?.cluster) {
          return setPickedPoint(feature as GeoJSON.Feature<GeoJSON.Point>)
        }
        await map.current?.moveTo({ center: coordinates, duration: 600 })
        await map.current?.moveTo({ center: coordinates, zoom: zoomLevel + 2, duration: 500 })
      },
    }
  }, [mapStore, visitStore])

  const showHere = useCallback(
    () => void map.current?.moveTo({ center: positionOf(mapStore.myLocation) }).catch(() => {}),
    [mapStore],
  )

  return { ...actions, map, isBusy, points, pickedPoint, showHere }
}
export type HomeMap = ReturnType<typeof useHomeMap>
