import { WorkOrderRow } from "../../helpers/service-lists"
import { madeOnce } from "../../platform/sql/made-once"
import { color, tailwindPalette } from "../../theme"
import { getFormattedDate } from "../../utils/dates"
import type { CalendarEntry, DayMark } from "./state"
import { statusType } from "./work-orders"

const planned = { key: "planned", color: tailwindPalette.gray[300] }
const done = { key: "done", color: statusType.done.style.color }
const other = { key: "other", color: color.darkPurple, selectedDotColor: color.light }
const overdue = { selected: true, marked: true, selectedColor: "#ff3835", dotColor: color.light } as const

type Day = { entries: CalendarEntry[]; isOverdue: boolean }

const isDone = ({ status }: CalendarEntry) => status === "done"

const markOf = ({ entries, isOverdue }: Day): DayMark => ({
  dots: [
    ...(entries.some(({ isPlanned }) => isPlanned) ? [planned] : []),
    ...(entries.every(isDone) ? [done] : []),
    ...(entries.some((entry) => !entry.isPlanned && !isDone(entry)) ? [other] : []),
  ],
  ...(isOverdue && overdue),
})

/** Formats each day only once: thousands of orders are due on a few hundred days. */
const daysWritten = () => {
  const dayAt = madeOnce((midnight: number) => getFormattedDate(midnight, "YYYY-MM-DD"))
  return (time: number) => dayAt(new Date(time).setHours(0, 0, 0, 0))
}

/** Each order stands on the day on which it is due, and on every other day for which it is planned. */
export const calendarOf = (orders: readonly WorkOrderRow[]) => {
  const now = Date.now()
  const dayOf = daysWritten()
  const days = new Map<string, Day>()
  const on = (key: string) => {
    const day = days.get(key) ?? { entries: [], isOverdue: false }
    days.set(key, day)
    return day
  }
  for (const order of orders) {
    const due = order.due_date ?? 0
    const dueDay = dayOf(due)
    const day = on(dueDay)
    day.entries.push(order)
    day.isOverdue ||= due < now && !isDone(order)
    for (const key of new Set(order.build)) {
      if (key !== dueDay)
        on(key).entries.push(Object.assign(new WorkOrderRow(order), { isPlanned: true as const }))
    }
  }
  const byDay = <Value>(of: (day: Day) => Value) =>
    Object.fromEntries([...days].map(([key, day]) => [key, of(day)]))
  return { groups: byDay(({ entries }) => entries), marks: byDay(markOf) }
}
