import { dayText } from "../../utils/dates"
import { wholePeriods } from "../../utils/periods"

/** The periods in which invoices were issued. The screen chooses one by its index. */
export const periods = [
  { name: "AllTime", days: () => ["2000-1-1", dayText()] as const },
  ...wholePeriods,
] as const
export type PeriodName = (typeof periods)[number]["name"]
