import dayjs from "dayjs"
import { observer } from "mobx-react-lite"
import { useColorScheme } from "react-native"
import { translate } from "../../i18n"
import { getFormattedDate } from "../../utils/dates"
import { DateTimePicker } from "../date-time-picker"
import { ChoiceRow } from "./choice-row"
import { useAnswer, useForm } from "./fields-frame"
import type { FieldProps } from "./kinds"
import { textOf } from "./row"

type DateDialogProps = {
  date?: Date
  minimumDate?: Date
  /** Gets no date if the user pressed "Clear". */
  onConfirm: (date?: Date) => void
  onClose: () => void
}

/** A calendar over the form, to be shown with the form's `open`. */
export const DateDialog = ({ onClose, ...picker }: DateDialogProps) => (
  <DateTimePicker
    {...picker}
    usePickerOnly
    showDatePicker
    closeAfterConfirm
    hidePicker={onClose}
    isDarkModeEnabled={useColorScheme() === "dark"}
  />
)

/** A day, kept as "YYYY-MM-DD". */
export const DateRow = observer(function DateRow({
  field,
  minimumDate,
}: FieldProps & { minimumDate?: Date }) {
  const { answers, kinds, open } = useForm()
  const text = textOf(useAnswer(field))
  const date = dayjs(text)
  return (
    <ChoiceRow
      field={field}
      text={text}
      prompt={translate("clientDetails.SelectDate")}
      mark="calendar-outline"
      onPress={() =>
        open((close) => (
          <DateDialog
            date={text && date.isValid() ? date.toDate() : undefined}
            minimumDate={minimumDate}
            onConfirm={(day) =>
              answers.write(field, day ? getFormattedDate(day, "YYYY-MM-DD") : kinds[field.type]?.empty)
            }
            onClose={close}
          />
        ))
      }
    />
  )
})
