import dayjs, { type Dayjs, type ManipulateType, type OpUnitType } from "dayjs"
import advancedFormat from "dayjs/plugin/advancedFormat"
import { translate } from "../i18n"

// For the format "x", the milliseconds since the epoch. No locale is set: except for AM and PM, dates read
// the same in both languages.
dayjs.extend(advancedFormat)
// Receipts show dates in English, whatever the language of the screen.
Object.assign(dayjs.Ls, { paper: { ...dayjs.Ls.en } })
Object.assign(dayjs.Ls.en ?? {}, {
  meridiem: (hour: number, _minute: number, isLowercase: boolean) => {
    const half = translate(hour < 12 ? "dateTimePicker.am" : "dateTimePicker.pm")
    return isLowercase ? half.toLowerCase() : half
  },
})

/** Milliseconds since the epoch, also as the text in which records and bodies carry them. */
type Time = number | string | Date | null | undefined

const dateOf = (time: Time) => dayjs(typeof time === "string" && /^\d{9,}$/.test(time) ? Number(time) : time)

const epochText = (date: Dayjs) => `${date.valueOf()}`
// One second after midnight: the back office's days begin there.
const dayStart = (date: Dayjs) => epochText(date.startOf("day").second(1))
const dayEnd = (date: Dayjs) => epochText(date.endOf("day"))

type Day = { time?: Time; todayDate?: boolean }
const dayOf = ({ time, todayDate }: Day) => dateOf(todayDate ? undefined : (time ?? undefined))
export const formatDateToStartDay = (day: Day) => dayStart(dayOf(day))
export const formatDateToEndDay = (day: Day) => dayEnd(dayOf(day))

/** An empty date means now; an invalid one gives an empty text. */
export const getFormattedDate = (date: Time, pattern: string, locale: "en" | "paper" = "en") => {
  const given = dateOf(date || undefined)
  return given.isValid() ? given.locale(locale).format(pattern) : ""
}

/** Hours, minutes and seconds. Longer than a day, the hours go on after 24. */
export const msToTime = (milliseconds: number) => {
  const seconds = Math.max(0, Math.floor(milliseconds / 1000))
  return [seconds / 3600, (seconds / 60) % 60, seconds % 60]
    .map((part) => `${Math.floor(part)}`.padStart(2, "0"))
    .join(":")
}

/** How long something took, or has been running for. */
export const formatDuration = (total: number | null | undefined, start?: number | null) =>
  msToTime(total && total > 0 ? total : start ? Date.now() - start : 0)

/** A calendar day in the form that the back office expects, the same in both languages. */
export const dayText = (date = dayjs()) => date.format("YYYY-MM-DD")

/** The first and the last day of the week, month … so many ago. */
export const daysOf = (unit: ManipulateType & OpUnitType, ago = 0) => {
  const date = dayjs().subtract(ago, unit)
  return [dayText(date.startOf(unit)), dayText(date.endOf(unit))] as const
}

export type DateRange = { from: string; to: string }

const wholePeriod = (unit: ManipulateType & OpUnitType, ago: number) => (): DateRange => {
  const date = dayjs().subtract(ago, unit)
  return { from: dayStart(date.startOf(unit)), to: dayEnd(date.endOf(unit)) }
}
const lastMonths = (months: number) => (): DateRange => {
  const now = dayjs()
  return { from: epochText(now.subtract(months, "month")), to: epochText(now) }
}

export const getThisDayDuration = wholePeriod("day", 0)
export const getYesterdayDuration = wholePeriod("day", 1)
export const getThisWeekDuration = wholePeriod("week", 0)
export const getLastWeekDuration = wholePeriod("week", 1)
export const getThisMonthDuration = wholePeriod("month", 0)
export const getLastMonthDuration = wholePeriod("month", 1)
export const getLast3MonthsDuration = lastMonths(3)
export const getLast6MonthsDuration = lastMonths(6)
export const getThisYearDuration = wholePeriod("year", 0)
export const getLastYearDuration = wholePeriod("year", 1)
