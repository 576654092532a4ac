import { daysOf, dayText } from "../../utils/dates"

/** The days between which invoices were issued. A period is asked for by its place in here. */
export const periods = [
  { name: "AllTime", days: () => ["2000-1-1", dayText()] as const },
  { name: "ThisMonth", days: () => daysOf("month") },
  { name: "ThisWeek", days: () => daysOf("week") },
  { name: "ThisYear", days: () => daysOf("year") },
  { name: "LastMonth", days: () => daysOf("month", 1) },
  { name: "LastWeek", days: () => daysOf("week", 1) },
  { name: "LastYear", days: () => daysOf("year", 1) },
  { name: "Today", days: () => daysOf("day") },
] as const
export type PeriodName = (typeof periods)[number]["name"]
