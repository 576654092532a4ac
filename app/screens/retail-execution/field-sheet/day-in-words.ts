import { namesOf } from "../../../components/calendar"
import { getFormattedDate } from "../../../utils/dates"

/** A date such as "03 May 2026", or the same in Arabic. Empty for an invalid day. */
export const dayInWords = (day: string) => {
  const [date, month, year] = day ? getFormattedDate(day, "DD M YYYY").split(" ") : []
  return year && `${date} ${namesOf("month", "short", 12)[Number(month) - 1]} ${year}`
}
