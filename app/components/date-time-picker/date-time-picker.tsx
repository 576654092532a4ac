import dayjs from "dayjs"
import { useState } from "react"
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from "react-native"
import { translate } from "../../i18n"
import { color } from "../../theme"
import { Icon } from "../icon"
import { Pressable } from "../pressable"
import { Text } from "../text"
import { DateDialog } from "./date-dialog"

export const dateTimePickerPresets = { default: {} } satisfies Record<string, ViewStyle>

type DateTimePickerProps = {
  date?: Date
  /** Gets no date if the user pressed "Clear". */
  onConfirm: (date?: Date) => void
  /** Closes the dialog before a date is reported. */
  closeAfterConfirm?: boolean
  minimumDate?: Date
  disabled?: boolean
  /** Draws no field: the dialog alone, open while `showDatePicker` is true. */
  usePickerOnly?: boolean
  showDatePicker?: boolean
  hidePicker?: () => void
  /** The field's text while there is no date. */
  showCalendarText?: string | null
  showCalendarTextStyle?: StyleProp<TextStyle>
  confirmText?: string | null
  isDarkModeEnabled?: boolean
  preset?: keyof typeof dateTimePickerPresets
  style?: StyleProp<ViewStyle>
}

/** A field that asks for a date in a dialog, or the dialog alone. */
export const DateTimePicker = ({
  date,
  onConfirm,
  closeAfterConfirm,
  minimumDate,
  disabled,
  usePickerOnly,
  showDatePicker = false,
  hidePicker,
  showCalendarText,
  showCalendarTextStyle,
  confirmText,
  isDarkModeEnabled,
  preset = "default",
  style,
}: DateTimePickerProps) => {
  const [isOpen, setIsOpen] = useState(false)
  const close = () => (usePickerOnly ? hidePicker?.() : setIsOpen(false))

  const dialog = (
    <DateDialog
      isVisible={usePickerOnly ? showDatePicker : isOpen}
      date={date}
      minimumDate={minimumDate}
      confirmText={confirmText}
      isDark={isDarkModeEnabled}
      onCancel={close}
      onConfirm={(confirmed) => {
        if (closeAfterConfirm) close()
        onConfirm(confirmed)
      }}
    />
  )
  if (usePickerOnly) return dialog
  return (
    <View style={[{ backgroundColor: color.background }, dateTimePickerPresets[preset], style]}>
      <Pressable role="button" disabled={disabled} onPress={() => setIsOpen(true)} style={styles.field}>
        <Text style={[styles.text, showCalendarTextStyle]}>
          {date
            ? dayjs(date).format("YYYY-MM-DD")
            : (showCalendarText ?? translate("dateTimePicker.showCalendar"))}
        </Text>
        <Icon name="calendar-outline" size={22} color={color.grey_600} />
      </Pressable>
      {dialog}
    </View>
  )
}

const styles = StyleSheet.create({
  field: { flexDirection: "row", alignItems: "center", gap: 8, minHeight: 48 },
  text: { flex: 1 },
})
