import { type ComponentProps, useMemo } from "react"
import { Calendar as LibraryCalendar, LocaleConfig } from "react-native-calendars"
import { translate } from "../../i18n"
import { color, tailwindPalette, typography } from "../../theme"
import { Icon } from "../icon"
import { namesOf } from "./names"

LocaleConfig.locales.application = {
  monthNames: namesOf("month", "long", 12),
  monthNamesShort: namesOf("month", "short", 12),
  dayNames: namesOf("weekday", "long", 7),
  dayNamesShort: namesOf("weekday", "narrow", 7),
  today: translate("dateTimeFilters.today"),
}
LocaleConfig.defaultLocale = "application"

const days = {
  // The library's types declare another shape for this key.
  "stylesheet.day.basic": {
    // Large enough for a thumb.
    base: { width: 44, height: 44, alignItems: "center", justifyContent: "center" },
    selected: { borderRadius: 22, backgroundColor: color.primary },
  },
}

type MarkedDates = NonNullable<ComponentProps<typeof LibraryCalendar>["markedDates"]>

/**
 * Labels selected days and days with entries for screen readers. The library's own labels are English, and
 * say that a selected day has no entries.
 */
const inWords = (days: MarkedDates): MarkedDates =>
  Object.fromEntries(
    Object.entries(days).map(([day, marking]) => {
      const { selected, dots } = marking
      const words = [
        selected && translate("componentsTranslations.selectedDay"),
        dots?.length && translate("componentsTranslations.dayWithEntries"),
      ]
      return [day, { ...marking, accessibilityLabel: words.filter(Boolean).join(", ") }]
    }),
  )

type CalendarProps = ComponentProps<typeof LibraryCalendar> & { isDark?: boolean }

/** One month, in the application's typeface and language. Swiping turns the month. */
export const Calendar = ({ isDark = false, theme, markedDates, ...rest }: CalendarProps) => {
  const ink = isDark ? color.light : color.text
  return (
    <LibraryCalendar
      // The library reads the theme only when it mounts: another theme needs another calendar.
      key={`${isDark}`}
      enableSwipeMonths
      // The same height for every month, so that nothing below it moves.
      showSixWeeks
      renderArrow={(side: "left" | "right") => (
        <Icon name={side === "left" ? "chevron-back" : "chevron-forward"} color={ink} />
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
      markedDates={useMemo(() => markedDates && inWords(markedDates), [markedDates])}
      {...rest}
    />
  )
}
