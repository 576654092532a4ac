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

/** Tells clients of the same name apart, in the same city by their code. */
export const placeOf = ({ formatted_address, city, client_code }: ClientWhereabouts) =>
  formatted_address || [city, client_code].filter(Boolean).join(" · ")

/** How far away a client is. An unknown position is stored as 0, 0, which would seem far away. */
export const awayText = ({ distance, latitude, longitude }: ClientWhereabouts) =>
  latitude || longitude ? distanceText(distance) : translate("common.locationError")
