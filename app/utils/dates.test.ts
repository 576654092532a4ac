import { setLocaleLang } from "../i18n"
import {
  formatDateToEndDay,
  formatDateToStartDay,
  formatDuration,
  getFormattedDate,
  getLast3MonthsDuration,
  getLastMonthDuration,
  getThisWeekDuration,
  getYesterdayDuration,
  msToTime,
} from "./dates"

const local = (text: string) => new Date(text).getTime()
const at = (text: string) => jest.useFakeTimers({ now: local(text), doNotFake: ["nextTick"] })
afterEach(() => jest.useRealTimers())

test("a day runs from one second after midnight to its last millisecond", () => {
  const noon = local("2024-03-05T12:00:00")
  const start = `${local("2024-03-05T00:00:01.000")}`
  expect(formatDateToStartDay({ time: noon })).toBe(start)
  expect(formatDateToStartDay({ time: `${noon}` })).toBe(start)
  expect(formatDateToEndDay({ time: noon })).toBe(`${local("2024-03-05T23:59:59.999")}`)
  at("2024-03-05T08:00:00")
  expect(formatDateToStartDay({ time: 0, todayDate: true })).toBe(start)
  expect(formatDateToStartDay({})).toBe(start)
})

test.each([
  [
    "this week, on a Wednesday",
    getThisWeekDuration,
    "2024-03-06T10:00",
    "2024-03-03T00:00:01",
    "2024-03-09T23:59:59.999",
  ],
  [
    "this week, on a Sunday",
    getThisWeekDuration,
    "2024-03-03T10:00",
    "2024-03-03T00:00:01",
    "2024-03-09T23:59:59.999",
  ],
  [
    "last month, on 1 January",
    getLastMonthDuration,
    "2024-01-01T10:00",
    "2023-12-01T00:00:01",
    "2023-12-31T23:59:59.999",
  ],
  [
    "last month, on 31 March",
    getLastMonthDuration,
    "2024-03-31T10:00",
    "2024-02-01T00:00:01",
    "2024-02-29T23:59:59.999",
  ],
  [
    "yesterday, on 1 January",
    getYesterdayDuration,
    "2024-01-01T10:00",
    "2023-12-31T00:00:01",
    "2023-12-31T23:59:59.999",
  ],
  [
    "the last 3 months, on 31 May",
    getLast3MonthsDuration,
    "2023-05-31T10:00",
    "2023-02-28T10:00",
    "2023-05-31T10:00",
  ],
])("%s", (_, range, now, from, to) => {
  at(now)
  expect(range()).toEqual({ from: `${local(from)}`, to: `${local(to)}` })
})

test("dates follow the pattern, in English", () => {
  const evening = local("2024-03-05T21:07:00")
  expect(getFormattedDate(evening, "DD-MM-YYYY hh:mm a")).toBe("05-03-2024 09:07 pm")
  expect(getFormattedDate(evening, "dddd YYYY-MM-DD")).toBe("Tuesday 2024-03-05")
  expect(getFormattedDate(evening, "x")).toBe(`${evening}`)
  expect(getFormattedDate("no date", "x")).toBe("")
  at("2024-03-05T21:07:00")
  expect(getFormattedDate(null, "x")).toBe(`${evening}`)
})

test("Arabic has its own halves of the day, but not on a receipt", async () => {
  const evening = local("2024-03-05T21:07:00")
  await setLocaleLang("ar")
  expect(getFormattedDate(evening, "h:mm A")).toBe("9:07 م")
  expect(getFormattedDate(evening, "MMM D, YYYY - h:mm A", "paper")).toBe("Mar 5, 2024 - 9:07 PM")
  await setLocaleLang("en")
})

test.each([
  [0, "00:00:00"],
  [59_999, "00:00:59"],
  [25 * 3_600_000, "25:00:00"],
  [100 * 3_600_000 + 61_000, "100:01:01"],
])("%s ms last %s", (milliseconds, text) => expect(msToTime(milliseconds)).toBe(text))

test("a running visit shows the time since its start, a finished one its total", () => {
  at("2024-03-05T08:00:00")
  expect(formatDuration(0, Date.now() - 61_000)).toBe("00:01:01")
  expect(formatDuration(1, 5)).toBe("00:00:00")
})
