import { env } from "../env"
import { translate } from "../i18n"
import { clockSettings } from "../platform/clock-settings"
import { links } from "../platform/links"
import { locale } from "../platform/locale"
import { location } from "../platform/location"
import { distanceInMeters } from "../platform/location/distance"
import type { Coordinates } from "../platform/location/types"
import { missing } from "./missing"
import { withinTime } from "./time-limit"

type AddressComponent = { types: string[]; long_name?: string; short_name?: string }
type Geocoded = { results?: { formatted_address: string; address_components: AddressComponent[] }[] }

type Address = Record<"street" | "city" | "state" | "country", string>

/**
 * The address of a position, in the language of the screen. Throws when the service finds none. Without a
 * geocoding service, the address is the coordinates as text.
 */
export const getLocationFromLatLng = async (
  coordinates: Coordinates,
): Promise<{ coordinates: Coordinates; formattedAddress: string } & Partial<Address>> => {
  if (!env.GEOCODING_URL) {
    const { latitude, longitude } = coordinates
    return { coordinates, formattedAddress: `${latitude.toFixed(5)}, ${longitude.toFixed(5)}` }
  }
  const query = new URLSearchParams({
    latlng: `${coordinates.latitude},${coordinates.longitude}`,
    key: env.GEOCODING_KEY,
    language: locale.isRTL ? "ar" : "en",
  })
  const answer: Geocoded = await withinTime(20_000, "The address service doesn't answer", async (signal) =>
    (await fetch(`${env.GEOCODING_URL}?${query}`, { signal })).json(),
  )
  const found = answer.results?.[0]
  if (!found) throw missing("address")
  const part = (type: string) => {
    const component = found.address_components.find(({ types }) => types[0] === type)
    return component?.long_name || component?.short_name || ""
  }
  return {
    coordinates,
    street: part("route"),
    city: part("locality"),
    state: part("administrative_area_level_1"),
    country: part("country"),
    formattedAddress: found.formatted_address,
  }
}

/** The phone's position. On a failure, the message as text: callers check for the coordinates. */
export const getMyLocation = async (highAccuracy = false): Promise<Coordinates | string> => {
  const request = highAccuracy
    ? { timeoutSeconds: 20, maximumAgeMs: 2_000, desiredAccuracyMeters: 10 }
    : { timeoutSeconds: 10, maximumAgeMs: 10_000, desiredAccuracyMeters: 20 }
  try {
    const { coords } = await location.getCurrentPosition({ ...request, samples: 2 })
    return { latitude: coords.latitude, longitude: coords.longitude }
  } catch (error) {
    return error instanceof Error ? error.message : String(error)
  }
}

/** Reports the phone's position while the application is open. Answers a function that stops it. */
export const watchPosition = (
  onPosition: (position: Coordinates) => void,
  onAccuracy: (meters: number) => void,
) =>
  location.watchPosition({ accuracy: "high", interval: 1_000, distanceFilter: 0 }, ({ coords }) => {
    onPosition({ latitude: coords.latitude, longitude: coords.longitude })
    onAccuracy(coords.accuracy)
  })

type Start = { source: Coordinates }
type End = { destination: Coordinates }

export const validateGoogleMapsCoordinates = (start?: Start | null, end?: End | null) => {
  if (!start?.source || !end?.destination) throw new Error("The way needs a start and an end")
}

/** Opens the maps application with the route by car. */
export const goToGoogleMaps = async (start: Start, end: End) => {
  validateGoogleMapsCoordinates(start, end)
  // Before the first fix, the phone's position is 0, 0: let the maps application find the start itself.
  const isKnown = start.source.latitude !== 0 || start.source.longitude !== 0
  const isOpen = await links.directions(end.destination, isKnown ? start.source : undefined)
  if (!isOpen) throw new Error(translate("common.errorOccurredTryAgain"))
}

/** Whether the network sets the clock and the time zone. Yes where the phone can't tell. */
export const isTimeAutomatic = async () => {
  const answers = [clockSettings.isTimeAutomatic(), clockSettings.isAutomaticTimeZone()]
  return Promise.all(answers).then(
    (known) => !known.includes(false),
    () => true,
  )
}

export const autoTimeAndDate = isTimeAutomatic

/** Whether the location may be used. Asks for the permission where it is missing. */
export const isLocationOn = () => location.requestPermission().catch(() => false)

/** Whether the point lies within the radius round the centre, and how far from it, in whole metres. */
export const ifInsideGeofencing = (
  point: Coordinates | null | undefined,
  centre: Coordinates | null | undefined,
  radiusMeters: number,
) => {
  const distance = point && centre ? Math.round(distanceInMeters(centre, point)) : Number.NaN
  return Number.isNaN(distance)
    ? { isInsideGeofencing: false, distance: 0 }
    : { isInsideGeofencing: distance <= radiusMeters, distance }
}

export const metersToKm = (meters?: number | null) =>
  meters && meters > 1000
    ? { distance: (meters / 1000).toFixed(1), unit: "km" }
    : { distance: `${meters || 0}`, unit: "m" }
