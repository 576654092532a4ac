import { dayText } from "../../utils/dates"
import { wholePeriods } from "../../utils/periods"

/** The days between which invoices were issued. A period is asked for by its place in here. */
export const periods = [
  { name: "AllTime", days: () => ["2000-1-1", dayText()] as const },
  ...wholePeriods,
] as const
export type PeriodName = (typeof periods)[number]["name"]
