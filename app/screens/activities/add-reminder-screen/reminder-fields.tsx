import dayjs from "dayjs"
import { observer } from "mobx-react-lite"
import { useRef } from "react"
import { ActionSheet } from "../../../components/action-sheet"
import {
  type Answers,
  type BasicField,
  ChoiceRow,
  DateRow,
  type FieldKinds,
  type FieldProps,
  PhotoRow,
  TextRow,
  textOf,
  useAnswer,
  useForm,
} from "../../../components/fields"
import { type TxKey, translate } from "../../../i18n"
import { type RootStore, useStores } from "../../../models"
import { dayText } from "../../../utils/dates"

type Key =
  | "reminderName"
  | "reminderDateFrom"
  | "reminderDateTo"
  | "reminderContent"
  | "reminderVisibilty"
  | "reminderImage"
type ReminderField = BasicField & { key: Key }

const field = (key: Key, type: string, label: TxKey, required = true): ReminderField => ({
  key,
  type,
  name: translate(label).trim(),
  required,
})

export const fields = [
  field("reminderName", "title", "reminderScreen.title"),
  field("reminderDateFrom", "date", "reminderScreen.dateFrom"),
  field("reminderDateTo", "date", "reminderScreen.dateTo"),
  field("reminderContent", "content", "reminderScreen.content"),
  field("reminderVisibilty", "visibility", "reminderScreen.visibility", false),
  field("reminderImage", "photo", "reminderScreen.photo", false),
]

/** The end can't be before the first day, nor before today while no first day is chosen. */
const Day = observer(function Day(props: FieldProps<ReminderField>) {
  const { reminderDateFrom } = useStores().reminderStore
  return (
    <DateRow {...props} minimumDate={reminderDateFrom ? new Date(Number(reminderDateFrom)) : new Date()} />
  )
})

const Visibility = observer(function Visibility(props: FieldProps<ReminderField>) {
  const { answers } = useForm()
  const { teams } = useStores().representativeStore.repData
  const sheet = useRef<{ show(): void }>(null)
  const choices = ["reps", ...(teams.length > 0 ? ["teams"] : []), "public"]
  return (
    <>
      <ChoiceRow
        {...props}
        text={textOf(useAnswer(props.field))}
        prompt={translate("reminderScreen.visibilityType")}
        mark="chevron-forward"
        onPress={() => sheet.current?.show()}
      />
      <ActionSheet
        actionSheetRef={sheet}
        title={translate("reminderScreen.visibilityType")}
        options={[...choices, translate("common.cancel")]}
        cancelButtonIndex={choices.length}
        destructiveButtonIndex={choices.length}
        onPress={(index) => choices[index] && answers.write(props.field, choices[index])}
      />
    </>
  )
})

export const kinds: FieldKinds<ReminderField> = {
  title: {
    Widget: (props) => <TextRow {...props} placeholder={translate("reminderScreen.enterTitle")} />,
    empty: "",
  },
  content: {
    Widget: (props) => (
      <TextRow {...props} takesLines placeholder={translate("reminderScreen.enterContent")} />
    ),
    empty: "",
  },
  date: { Widget: Day, empty: "" },
  visibility: { Widget: Visibility, empty: "" },
  photo: { Widget: PhotoRow, empty: null },
}

export const answersOf = ({ reminderStore }: RootStore): Answers<ReminderField> => ({
  valueOf({ key, type }) {
    const answer = reminderStore[key]
    return type === "date" && answer ? dayText(dayjs(Number(answer))) : answer
  },
  write({ key }, answer) {
    // `answer` has the type that the setter of this field takes: the kind of the field determines both.
    const value = answer as never
    const day = answer ? dayjs(textOf(answer)) : undefined
    switch (key) {
      case "reminderName":
        return reminderStore.updateReminderName(value)
      case "reminderContent":
        return reminderStore.updateReminderContent(value)
      case "reminderVisibilty":
        return reminderStore.updateReminderVisibilty(value)
      case "reminderImage":
        return answer ? reminderStore.updateReminderImage(value) : reminderStore.deletePhoto()
      case "reminderDateFrom":
        reminderStore.updateReminderDateFrom(day ? `${day.startOf("day").valueOf()}` : "")
        // The previous end may be before the new beginning.
        return reminderStore.updateReminderDateTo("")
      case "reminderDateTo":
        return reminderStore.updateReminderDateTo(day ? `${day.endOf("day").valueOf()}` : "")
    }
  },
})
