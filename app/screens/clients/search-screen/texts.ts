import { getFormattedDate } from "../../../utils"

/** Formats a time of day from the back office, such as "14:30" or "2:30 PM". */
const timeText = (time: string) => {
  const [, hours, minutes, half] = /^(\d{1,2}):(\d{2})\s*([ap]m)?/i.exec(time.trim()) ?? []
  if (!hours || !minutes) return time
  const hour = half ? (Number(hours) % 12) + (/p/i.test(half) ? 12 : 0) : Number(hours)
  return getFormattedDate(new Date(2000, 0, 1, hour, Number(minutes)), "hh:mm A")
}

/** The planned time of a visit; empty if its beginning or end is missing. */
export const timesText = (from: string, to: string) =>
  from && to ? `${timeText(from)} - ${timeText(to)}` : ""
