import { isRTL } from "../../i18n"

/** The names of days, from Sunday, or of months, in the language of the application. */
export const namesOf = (part: "month" | "weekday", width: "long" | "short" | "narrow", count: number) => {
  // Arabic names with the digits that the rest of the application uses.
  const format = new Intl.DateTimeFormat(isRTL() ? "ar-u-nu-latn" : "en", { [part]: width, timeZone: "UTC" })
  // January 2023 began on a Sunday, like the weeks here.
  const names = Array.from({ length: count }, (_, index) =>
    format.format(part === "month" ? Date.UTC(2023, index) : Date.UTC(2023, 0, index + 1)),
  )
  // Arabic has no short names. Without their article, seven of them fit on a small phone.
  return width === "short" ? names.map((name) => name.replace(/^ال/, "")) : names
}
