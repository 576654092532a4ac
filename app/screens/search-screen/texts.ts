import { translate } from "../../i18n"
import { getFormattedDate, leftToRight, metersToKm } from "../../utils"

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

/** A time of day as the back office writes it: "14:30" or "2:30 PM". */
const timeText = (time: string) => {
  const [, hours, minutes, half] = /^(\d{1,2}):(\d{2})\s*([ap]m)?/i.exec(time.trim()) ?? []
  if (!hours || !minutes) return time
  const hour = half ? (Number(hours) % 12) + (/p/i.test(half) ? 12 : 0) : Number(hours)
  return getFormattedDate(new Date(2000, 0, 1, hour, Number(minutes)), "hh:mm A")
}

/** When a trip is planned; empty for one without a beginning or an end. */
export const timesText = (from: string, to: string) =>
  from && to ? leftToRight(`${timeText(from)} - ${timeText(to)}`) : ""
