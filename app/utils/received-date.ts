/**
 * Reads a time of the back office: a date as text, or milliseconds, also as text. Undefined for anything
 * else. Unlike that of the tests, the phone's JavaScript engine reads only the ISO form,
 * "2024-05-01T10:00:00Z": a blank in place of the "T" or a missing colon is corrected first.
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
