import { namesOf } from "../../../components/calendar"
import { isRTL } from "../../../i18n"
import { getFormattedDate } from "../../../utils"

/** "Thursday, December 17th, 2026", or the same in Arabic. */
export const dayInWords = (day: string) => {
  if (!isRTL()) return getFormattedDate(day, "dddd, MMMM Do, YYYY")
  const [weekday, date, month, year] = ["d", "D", "M", "YYYY"].map((part) =>
    Number(getFormattedDate(day, part)),
  ) as [number, number, number, number]
  return `${namesOf("weekday", "long", 7)[weekday]}، ${date} ${namesOf("month", "long", 12)[month - 1]} ${year}`
}
