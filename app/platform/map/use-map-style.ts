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
 * The streets, or plain paper around the place until they can be had; nothing while that isn't clear yet. Tell it
 * where the map rests, so that the paper's lines follow.
 */
export const useMapStyle = (opening: Position) => {
  const [streets, setStreets] = useState<MapStyle>()
  const [isWaiting, setIsWaiting] = useState(!!env.MAP_STYLE_URL)
  const [longitude, setLongitude] = useState(toHalfDegree(opening[0]))
  const [latitude, setLatitude] = useState(toHalfDegree(opening[1]))

  useEffect(() => {
    if (!env.MAP_STYLE_URL) return
    // Streets that are shown stay: a newer drawing of them is for the next map.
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

/** Others' map data are shown with the names of those who made them; the application's own need none. */
export const needsAttribution = ({ sources }: MapStyle) =>
  Object.values(sources).some((source) => source.type !== "geojson" || typeof source.data === "string")
