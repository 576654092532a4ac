import dayjs from "dayjs"
import { dayText } from "../../utils/dates"
import { wholePeriods } from "../../utils/periods"

/** From the same day of an earlier month, or from the last day of a shorter month. */
const lastMonths = (months: number) => [dayText(dayjs().subtract(months, "month")), dayText()] as const

/** The periods for which sales can be shown, in the order in which they are offered. */
export const periods = [
  { name: "Last6Month", days: () => lastMonths(6) },
  { name: "Last3Month", days: () => lastMonths(3) },
  ...wholePeriods,
] as const

/** How sales can be split, in the order in which it is offered. The labels are the same in every language. */
export const breakdowns = [
  { key: "category", label: "Category" },
  { key: "subcategory", label: "SubCategory" },
  { key: "clients", label: "Client" },
  { key: "area", label: "Area Tag" },
  { key: "client", label: "Client Tag" },
] as const
