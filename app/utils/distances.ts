import { translate } from "../i18n"
import { metersToKm } from "./location"

export const distanceText = (meters?: number | null) => {
  if (meters === 0) return translate("searchScreen.lessThan1")
  const { distance, unit } = metersToKm(meters)
  return translate("searchScreen.away", {
    distance: `${distance} ${translate(unit === "km" ? "searchScreen.km" : "searchScreen.m")}`,
  })
}

type Place = { latitude?: number | null; longitude?: number | null }

/** How far it is to a client. One whose place nobody knows is stored at 0, 0, which is far away from everybody. */
export const awayText = ({ distance, latitude, longitude }: Place & { distance?: number | null }) =>
  latitude || longitude ? distanceText(distance) : translate("common.locationError")
