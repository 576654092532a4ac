/**
 * A moment as the back office sends it: a date's text, or milliseconds, which may be text too. Nothing where it is none.
 * The phone's engine reads only the standard's own form, "2024-05-01T10:00:00Z": what differs by a blank or a missing
 * colon is brought into it, or it would be no date there, while every test reads it.
 */
export const receivedDate = (value: unknown) => {
  const isNumber = typeof value === "number" || /^\d{9,}$/.test(String(value))
  const standard = () =>
    String(value)
      .trim()
      .replace(/^(\d{4}-\d\d-\d\d) +(?=\d)/, "$1T")
      .replace(
        /(T[\d:.]+) *([+-]\d\d):?(\d\d)?$/,
        (_text, time, hours, minutes = "00") => `${time}${hours}:${minutes}`,
      )
  const date = new Date(isNumber ? Number(value) : standard())
  return Number.isNaN(date.getTime()) ? undefined : date
}
