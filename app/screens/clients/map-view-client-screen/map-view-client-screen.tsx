/*
 * The user moves a map below a fixed pin, and the point in the middle becomes the client's
 * location. Each time the map comes to rest, its center is looked up as an address for the card at
 * the bottom. Selecting reads the center once more and gives it to the client store, which keeps
 * the submission independent of the address shown. While the map moves, the pin turns grey and the
 * select button is hidden.
 */
import { Image } from "expo-image"
import { observer } from "mobx-react-lite"
import { useEffect, useRef, useState } from "react"
import { StyleSheet, View } from "react-native"
import Animated, { type CSSTransitionProperties } from "react-native-reanimated"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { Button } from "../../../components/button"
import { Icon } from "../../../components/icon"
import { images } from "../../../components/images"
import { useLasting, useLoading } from "../../../components/loading"
import { isPlace, type MapHandle, MapView, positionOf } from "../../../components/map"
import { useNavigation } from "../../../components/navigating"
import { RoundButton } from "../../../components/round-button"
import { Text } from "../../../components/text"
import { isRTL, translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color, shadows } from "../../../theme"
import { showToast } from "../../../utils"
import { getLocationFromLatLng } from "../../../utils/location"

/**
 * Serves as both the first and the largest zoom, so the user can zoom out from the start but not
 * further in.
 */
const _zoomLevel = 15
/**
 * The height of the card with its address. While an address is being fetched it shrinks to 48 + 24
 * = 72, which just holds the button.
 */
const _height = 150

/** Chooses the location of the client in the form: the map moves below a pin that stays in its middle. */
export const MapViewClientScreen = observer(function MapViewClientScreen() {
  const navigation = useNavigation()
  const { clientStore, mapStore } = useStores()
  const { bottom } = useSafeAreaInsets()
  const map = useRef<MapHandle>(null)
  const [isMapLoaded, setIsMapLoaded] = useState(false)
  const [isMapDragging, setIsMapDragging] = useState(false)
  const { isLoading: fetchingLocation, load, forget } = useLoading()
  // Apart from the address lookups, so that a submission has its own loading state and its own
  // outcome.
  const submitting = useLoading()
  // Empty until a lookup has succeeded; up to then the card shows the address that the client
  // already has.
  const [formattedAddress, setFormattedAddress] = useState("")

  // For a client without a location, the map begins at the representative's position.
  const { coordinates } = clientStore.client
  const start = isPlace(coordinates) ? coordinates : mapStore.myLocation

  const centerOf = async () => {
    // The map gives the longitude first, while the lookups take named fields. Swapping the two
    // here would move the place without any type error.
    const [longitude = 0, latitude = 0] = (await map.current?.getCenter()) ?? []
    return { latitude, longitude }
  }

  // The effect does nothing but return `forget` as its cleanup, so that it runs when the screen
  // closes, possibly with a lookup still under way.
  useEffect(() => forget, [forget])
  const _getLocation = () =>
    load(
      async () => getLocationFromLatLng(await centerOf()),
      (found) => setFormattedAddress(found.formattedAddress),
      () => showToast(translate("clientDetails.locationIsNotSelected"), null, 1500, "danger"),
    )

  // The center is read at the press, not taken from the last lookup. The screen closes on success
  // alone; after a failure it stays open, so that another place can be chosen.
  const _submitLocation = () =>
    submitting.load(
      async () => clientStore.getLocationFromLatLng(await centerOf()),
      navigation.goBack,
      () => {}, // The map has already shown that this place has no address.
    )

  const _flyToMyLocation = async () => {
    // The phone has no position yet: the map would move to 0, 0, in the ocean.
    if (!isPlace(mapStore.myLocation)) return
    // The two moves are awaited in turn, first to the position and then to the zoom, each lasting
    // 1000 ms. The zoom of 14 stays below the maximum of 15.
    try {
      await map.current?.moveTo({ center: positionOf(mapStore.myLocation), duration: 1000 })
      await map.current?.moveTo({ zoom: 14, duration: 1000 })
    } catch {
      // If the map can't move, it stays where it is.
    }
  }

  // Region changes before the map has loaded don't count as a movement, so the pin isn't grey at
  // the start.
  const isMoving = isMapLoaded && isMapDragging
  // Movement wins over loading: during a drag the card keeps its full height and the previous
  // address, even if a lookup is still running.
  const isFetching = useLasting(fetchingLocation || submitting.isLoading) && !isMoving
  const address = formattedAddress || clientStore.client.formattedAddress
  // The text "No location" can stand in the address field and counts as no address, just like an
  // empty one. The card then shows the hint to locate the client.
  const isKnown = address !== "" && address !== "No location"

  // Later children lie above earlier ones, so the pin covers the middle of the map. Its layer
  // ignores touches, and the box at the bottom takes them just on its children; otherwise the map
  // couldn't be dragged there.
  return (
    <View style={styles.screen}>
      <MapView
        ref={map}
        center={positionOf(start)}
        zoom={_zoomLevel}
        maxZoom={_zoomLevel}
        onLoad={() => setIsMapLoaded(true)}
        onRegionChanging={() => setIsMapDragging(true)}
        onIdle={() => {
          // This also runs when the map first comes to rest, so the starting place is looked up
          // without a drag.
          setIsMapDragging(false)
          void _getLocation()
        }}
        style={StyleSheet.absoluteFill}
      />
      <View pointerEvents="none" style={styles.middle}>
        <Image
          source={images.marker}
          tintColor={isMoving ? color.palette.grey_500 : color.danger}
          style={styles.pin}
        />
      </View>
      <RoundButton
        icon={isRTL() ? "chevron-right" : "chevron-left"}
        type="Feather"
        size={30}
        label={translate("common.back")}
        isLight
        onPress={navigation.goBack}
        style={styles.back}
      />

      <View pointerEvents="box-none" style={[styles.box, { bottom: bottom + 32 }]}>
        <RoundButton
          icon="my-location"
          type="MaterialIcons"
          label={translate("mapViewScreen.myLocation")}
          isLight
          onPress={_flyToMyLocation}
          style={styles.myLocation}
        />
        <Animated.View style={[styles.card, smoothly, { height: isFetching ? buttonHeight + 24 : _height }]}>
          {!isFetching && (
            <View style={styles.texts}>
              <Text tx="clientDetails.location" style={styles.title} />
              <View style={styles.addressRow}>
                <Icon name="location-sharp" size={18} color={color.danger} />
                <Text style={styles.address} numberOfLines={2}>
                  {isKnown ? address : translate("clientDetails.locateClient")}
                </Text>
              </View>
            </View>
          )}
          {isMapLoaded && !isMapDragging && (
            // Enabled while the address is loading: the place can be selected without seeing it.
            <Button tx="common.select" isBusy={isFetching} disabled={false} onPress={_submitLocation} />
          )}
        </Animated.View>
      </View>
    </View>
  )
})

/**
 * Limited to the height, so the card grows and shrinks over 200 ms while its other styles change
 * at once.
 */
const smoothly: CSSTransitionProperties = { transitionProperty: "height", transitionDuration: 200 }
/**
 * Also the negative margin of the layer that holds the pin: its top edge is at 50% and moves up by
 * 32, which puts the lower edge of the pin on the center that the map reports.
 */
const pinHeight = 32
/**
 * Has to match the height at which `Button` is drawn. The 24 added to it in the card are the
 * padding of 12 above and below.
 */
const buttonHeight = 48
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  // The tip of the pin marks the place, so the pin is drawn above the middle.
  middle: { position: "absolute", start: 0, end: 0, top: "50%", marginTop: -pinHeight, alignItems: "center" },
  pin: { width: pinHeight * 0.75, height: pinHeight },
  back: { position: "absolute", top: 32, start: 20 },
  box: { position: "absolute", alignSelf: "center", width: "90%", gap: 12 },
  myLocation: { alignSelf: "flex-end" },
  card: {
    justifyContent: "flex-end",
    gap: 8,
    padding: 12,
    borderRadius: 12,
    backgroundColor: color.light,
    boxShadow: shadows.floating,
  },
  texts: { flex: 1, gap: 2 },
  title: { fontSize: 15, lineHeight: 22, fontWeight: "bold" },
  addressRow: { flexDirection: "row", alignItems: "flex-start", gap: 8 },
  address: { flex: 1, fontSize: 14, lineHeight: 20 },
})
