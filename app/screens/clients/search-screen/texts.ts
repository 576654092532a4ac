import { getFormattedDate } from "../../../utils"

/** A time of day as the back office writes it: "14:30" or "2:30 PM". */
const timeText = (time: string) => {
  const [, hours, minutes, half] = /^(\d{1,2}):(\d{2})\s*([ap]m)?/i.exec(time.trim()) ?? []
  if (!hours || !minutes) return time
  const hour = half ? (Number(hours) % 12) + (/p/i.test(half) ? 12 : 0) : Number(hours)
  return getFormattedDate(new Date(2000, 0, 1, hour, Number(minutes)), "hh:mm A")
}

/** When a trip is planned; empty for one without a beginning or an end. */
export const timesText = (from: string, to: string) =>
  from && to ? `${timeText(from)} - ${timeText(to)}` : ""
