import type { ComponentProps } from "react"
import { Calendar as LibraryCalendar, LocaleConfig } from "react-native-calendars"
import { isRTL } from "../../i18n"
import { color, tailwindPalette, typography } from "../../theme"
import { Icon } from "../icon"

const names = (part: "month" | "weekday", width: "long" | "short" | "narrow", count: number) => {
  // Arabic names with the digits that the rest of the application uses.
  const format = new Intl.DateTimeFormat(isRTL() ? "ar-u-nu-latn" : "en", { [part]: width, timeZone: "UTC" })
  // January 2023 began on a Sunday, like the weeks here.
  return Array.from({ length: count }, (_, index) =>
    format.format(part === "month" ? Date.UTC(2023, index) : Date.UTC(2023, 0, index + 1)),
  )
}

LocaleConfig.locales.application = {
  monthNames: names("month", "long", 12),
  monthNamesShort: names("month", "short", 12),
  dayNames: names("weekday", "long", 7),
  dayNamesShort: names("weekday", "narrow", 7),
}
LocaleConfig.defaultLocale = "application"

const days = {
  // The library's types know this key by another shape.
  "stylesheet.day.basic": {
    // Large enough for a thumb.
    base: { width: 44, height: 44, alignItems: "center", justifyContent: "center" },
    selected: { borderRadius: 22, backgroundColor: color.primary },
  },
}

type CalendarProps = ComponentProps<typeof LibraryCalendar> & { isDark?: boolean }

/** One month, in the application's typeface and language. Swiping turns the month. */
export const Calendar = ({ isDark = false, theme, ...rest }: CalendarProps) => {
  const ink = isDark ? color.light : color.text
  return (
    <LibraryCalendar
      // Its colours are taken once, when it is made.
      key={`${isDark}`}
      enableSwipeMonths
      // Always as high, so that nothing under it moves.
      showSixWeeks
      renderArrow={(side: "left" | "right") => (
        <Icon name={(side === "left") === isRTL() ? "chevron-forward" : "chevron-back"} color={ink} />
      )}
      theme={{
        calendarBackground: "transparent",
        monthTextColor: ink,
        dayTextColor: ink,
        todayTextColor: color.primary,
        selectedDayTextColor: color.light,
        textDisabledColor: isDark ? tailwindPalette.gray[600] : tailwindPalette.gray[300],
        textSectionTitleColor: tailwindPalette.gray[500],
        textDayFontFamily: typography.thin,
        textMonthFontFamily: typography.bold,
        textDayHeaderFontFamily: typography.primary,
        textDayFontSize: 16,
        textMonthFontSize: 16,
        textDayHeaderFontSize: 13,
        weekVerticalMargin: 0,
        textDayStyle: { marginTop: 0 },
        ...days,
        ...theme,
      }}
      {...rest}
    />
  )
}
