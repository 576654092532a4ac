import type { StyleSpecification as MapStyle } from "@maplibre/maplibre-react-native"
import { useCallback, useEffect, useMemo, useState } from "react"
import { env } from "../../env"
import { watchReachability } from "../reachability"
import { plainStyle } from "./plain-style"
import { fetchStreets, readStoredStreets } from "./street-style"
import type { Position } from "./types"

export type { MapStyle }

/** An opening map waits this long for its streets before it shows itself without them. */
const patienceMs = 3000

const toHalfDegree = (degrees: number) => Math.round(degrees * 2) / 2

/**
 * The style of the streets, or a plain one until they are available; undefined while the streets are awaited.
 * Call `follow` with the map's centre, so that the plain style's lines stay around it.
 */
export const useMapStyle = (opening: Position) => {
  const [streets, setStreets] = useState<MapStyle>()
  const [isWaiting, setIsWaiting] = useState(!!env.MAP_STYLE_URL)
  const [longitude, setLongitude] = useState(toHalfDegree(opening[0]))
  const [latitude, setLatitude] = useState(toHalfDegree(opening[1]))

  useEffect(() => {
    if (!env.MAP_STYLE_URL) return
    // Streets that are shown stay: a newer style is for the next map.
    const show = (style: MapStyle) => setStreets((shown) => shown ?? style)
    const stopWaiting = () => setIsWaiting(false)
    const fetchThem = () => fetchStreets().then(show, stopWaiting)

    const patience = setTimeout(stopWaiting, patienceMs)
    void readStoredStreets().then(show, fetchThem)
    const stopWatching = watchReachability((isReachable) => {
      if (isReachable) void fetchThem()
    })
    return () => {
      clearTimeout(patience)
      stopWatching()
    }
  }, [])

  const plain = useMemo(() => plainStyle([longitude, latitude]), [longitude, latitude])
  const follow = useCallback((place: Position) => {
    setLongitude(toHalfDegree(place[0]))
    setLatitude(toHalfDegree(place[1]))
  }, [])
  return { mapStyle: streets ?? (isWaiting ? undefined : plain), follow }
}

/** Map data of others have to be shown with their attribution; the application's own need none. */
export const needsAttribution = ({ sources }: MapStyle) =>
  Object.values(sources).some((source) => source.type !== "geojson" || typeof source.data === "string")
