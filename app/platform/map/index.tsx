import type { CameraRef, CameraStop, MapRef } from "@maplibre/maplibre-react-native"
import { useContext, useEffect, useImperativeHandle, useMemo, useRef, useState } from "react"
import { View } from "react-native"
import { typefaces, typography } from "../../theme/typography"
import { assetFile } from "../asset"
import {
  boundsOf,
  eachOnce,
  offsetOf,
  paper,
  pause,
  SourceId,
  sidesOf,
  tapRadius,
  withLabelFont,
} from "./shared"
import type { MapComponents } from "./types"
import { needsAttribution, useMapStyle } from "./use-map-style"

export type { LayerProps, MapHandle, MapPress, Position } from "./types"

// The package starts the phone's map engine as soon as it is loaded, so only a map that is drawn loads it.
const maplibre = (): typeof import("@maplibre/maplibre-react-native") =>
  require("@maplibre/maplibre-react-native")

/** The file of the typeface for labels; an empty text when there is none. */
const useLabelFont = () => {
  const [file, setFile] = useState<string>()
  useEffect(() => {
    assetFile(typefaces[typography.thin]).then(setFile, () => setFile(""))
  }, [])
  return file
}

export const MapView: MapComponents["MapView"] = ({
  ref,
  center,
  zoom,
  maxZoom,
  style,
  onLoad,
  onRegionChanging,
  onIdle,
  children,
}) => {
  const { Map: NativeMap, Camera } = maplibre()
  const map = useRef<MapRef>(null)
  const camera = useRef<CameraRef>(null)
  const isLoaded = useRef(false)
  const [opening] = useState({ center, zoom })
  const { mapStyle, follow } = useMapStyle(center)
  const font = useLabelFont()
  // Otherwise the package turns the whole style into text at each render.
  const styleText = useMemo(
    () =>
      mapStyle &&
      font !== undefined &&
      JSON.stringify({ ...mapStyle, "font-faces": { [typography.thin]: font } }),
    [mapStyle, font],
  )

  useImperativeHandle(ref, () => {
    const move = async (stop: CameraStop) => {
      if (!camera.current) throw new Error("The map isn't open yet")
      await camera.current.setStop({ duration: 0, easing: stop.duration ? "fly" : undefined, ...stop })
      await pause(stop.duration)
    }
    return {
      getCenter: async () => {
        if (!map.current) throw new Error("The map isn't open yet")
        return map.current.getCenter()
      },
      moveTo: move,
      fitBounds: (corners, { margin, duration }) =>
        move({
          bounds: boundsOf(corners),
          padding: sidesOf(margin),
          duration,
        }),
    }
  }, [])

  if (!mapStyle || !styleText) return <View style={[paper, style]} />
  return (
    <NativeMap
      ref={map}
      mapStyle={styleText}
      style={[paper, style]}
      logo={false}
      compass={false}
      attribution={needsAttribution(mapStyle)}
      touchRotate={false}
      touchPitch={false}
      onDidFinishLoadingStyle={() => {
        if (isLoaded.current) return
        isLoaded.current = true
        onLoad?.()
        onIdle?.()
      }}
      onRegionWillChange={onRegionChanging}
      onRegionDidChange={({ nativeEvent }) => {
        follow(nativeEvent.center)
        if (isLoaded.current) onIdle?.()
      }}
    >
      <Camera ref={camera} initialViewState={opening} maxZoom={maxZoom} />
      {children}
    </NativeMap>
  )
}

export const GeoJsonSource: MapComponents["GeoJsonSource"] = ({ id, data, cluster, onPress, children }) => {
  const { GeoJSONSource } = maplibre()
  // Thousands of clients are turned into text once, not at each render.
  const text = useMemo(() => JSON.stringify(data), [data])
  return (
    <GeoJSONSource
      id={id}
      data={text}
      cluster={!!cluster}
      clusterRadius={cluster?.radius}
      clusterMaxZoom={cluster && Math.floor(cluster.maxZoom)}
      hitbox={{ top: tapRadius, right: tapRadius, bottom: tapRadius, left: tapRadius }}
      onPress={
        onPress &&
        (({ nativeEvent }) =>
          onPress({ features: eachOnce(nativeEvent.features), coordinates: nativeEvent.lngLat }))
      }
    >
      <SourceId value={id}>{children}</SourceId>
    </GeoJSONSource>
  )
}

export const Layer: MapComponents["Layer"] = (layer) => {
  const { Layer: NativeLayer } = maplibre()
  return <NativeLayer {...withLabelFont(layer)} source={useContext(SourceId)} />
}

export const Marker: MapComponents["Marker"] = ({
  id,
  coordinates,
  anchor = { x: 0.5, y: 0.5 },
  children,
}) => {
  const { Marker: NativeMarker } = maplibre()
  const [size, setSize] = useState({ width: 0, height: 0 })
  return (
    <NativeMarker id={id} lngLat={coordinates} offset={offsetOf(anchor, size)}>
      <View onLayout={({ nativeEvent }) => setSize(nativeEvent.layout)}>{children}</View>
    </NativeMarker>
  )
}

export const Images: MapComponents["Images"] = ({ images }) => {
  const { Images: NativeImages } = maplibre()
  const entries = useMemo(
    () =>
      Object.fromEntries(
        Object.entries(images).map(([name, { source, isTinted }]) => [name, { source, sdf: isTinted }]),
      ),
    [images],
  )
  return <NativeImages images={entries} />
}
