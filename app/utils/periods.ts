import { daysOf } from "./dates"

/** The weeks, months and years that lists of periods offer, in their order, with their first and last days. */
export const wholePeriods = [
  { name: "ThisMonth", days: () => daysOf("month") },
  { name: "ThisWeek", days: () => daysOf("week") },
  { name: "ThisYear", days: () => daysOf("year") },
  { name: "LastMonth", days: () => daysOf("month", 1) },
  { name: "LastWeek", days: () => daysOf("week", 1) },
  { name: "LastYear", days: () => daysOf("year", 1) },
  { name: "Today", days: () => daysOf("day") },
] as const
