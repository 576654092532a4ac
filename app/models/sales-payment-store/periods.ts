import dayjs, { type ManipulateType, type OpUnitType } from "dayjs"

const day = (date: dayjs.Dayjs) => date.format("YYYY-MM-DD")
const whole = (unit: ManipulateType & OpUnitType, ago = 0) => {
  const date = dayjs().subtract(ago, unit)
  return [day(date.startOf(unit)), day(date.endOf(unit))] as const
}

/** The days between which invoices were issued. A period is asked for by its place in here. */
export const periods = [
  { name: "AllTime", days: () => ["2000-1-1", day(dayjs())] as const },
  { name: "ThisMonth", days: () => whole("month") },
  { name: "ThisWeek", days: () => whole("week") },
  { name: "ThisYear", days: () => whole("year") },
  { name: "LastMonth", days: () => whole("month", 1) },
  { name: "LastWeek", days: () => whole("week", 1) },
  { name: "LastYear", days: () => whole("year", 1) },
  { name: "Today", days: () => whole("day") },
] as const
export type PeriodName = (typeof periods)[number]["name"]
