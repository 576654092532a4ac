import { translate } from "../i18n"
import { metersToKm } from "./location"

export const distanceText = (meters?: number | null) => {
  if (meters === 0) return translate("searchScreen.lessThan1")
  const { distance, unit } = metersToKm(meters)
  return translate("searchScreen.away", {
    distance: `${distance} ${translate(unit === "km" ? "searchScreen.km" : "searchScreen.m")}`,
  })
}

export type ClientWhereabouts = {
  /** From the phone, in metres. */
  distance?: number | null
  latitude?: number | null
  longitude?: number | null
  formatted_address?: string | null
  city?: string | null
  client_code?: string | null
}

/** What tells a client from others of his name. Where nobody has written down his street, others may be in his city. */
export const placeOf = ({ formatted_address, city, client_code }: ClientWhereabouts) =>
  formatted_address || [city, client_code].filter(Boolean).join(" · ")

/** How far it is to a client. One whose place nobody knows is stored at 0, 0, which is far away from everybody. */
export const awayText = ({ distance, latitude, longitude }: ClientWhereabouts) =>
  latitude || longitude ? distanceText(distance) : translate("common.locationError")
