import dayjs from "dayjs"
import { observer } from "mobx-react-lite"
import { StyleSheet, View } from "react-native"
import {
  ChoiceRow,
  DateDialog,
  type FieldKinds,
  type FieldProps,
  Label,
  rowStyles,
  TextRow,
  textOf,
  useAnswer,
  useForm,
} from "../../../components/fields"
import { anyNumber, Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { color } from "../../../theme"
import { getFormattedDate } from "../../../utils/dates"
import { TriStateToggle } from "../tri-state-toggle"
import { dayInWords } from "./day-in-words"
import { ImageRow, MediaRow } from "./media-rows"
import type { SheetField } from "./open-entries"

type RowProps = FieldProps<SheetField>

export const choices = () =>
  [
    { code: "No", text: translate("common.no") },
    { code: "Yes", text: translate("common.yes") },
  ] as const

/** The side of the toggle for an answer. The back office sends some answers as numbers. */
export const sideOf = (answer: unknown) => {
  if ([true, 1, "1"].some((yes) => yes === answer)) return "Yes"
  return [false, 0, "0", ""].some((no) => no === answer) ? "No" : null
}
export const answerOf = (side: string | null) => (side === null ? null : side === "Yes")

const BooleanRow = observer(function BooleanRow({ field }: RowProps) {
  const { answers } = useForm()
  return (
    <View style={[rowStyles.row, styles.toggle]}>
      <Label field={field} />
      <TriStateToggle
        label={field.name}
        choices={choices()}
        selected={sideOf(useAnswer(field))}
        onChange={(side) => answers.write(field, answerOf(side))}
      />
    </View>
  )
})

const DateRow = observer(function DateRow({ field }: RowProps) {
  const { answers, open } = useForm()
  const text = textOf(useAnswer(field))
  const day = dayInWords(text)
  return (
    <ChoiceRow
      field={field}
      text={day}
      prompt={translate("retailExcution.enterDate")}
      mark="calendar-outline"
      onPress={() =>
        open((close) => (
          <DateDialog
            date={day ? dayjs(text).toDate() : undefined}
            onConfirm={(date) => answers.write(field, date ? getFormattedDate(date, "YYYY-MM-DD") : null)}
            onClose={close}
          />
        ))
      }
    />
  )
})

const ListRow = observer(function ListRow({ field }: RowProps) {
  const { answers, pick } = useForm()
  const answer = textOf(useAnswer(field))
  const options = field.definition.sources.map(({ source_id, source_name }) => ({
    _id: source_id,
    name: `${source_name}`,
    is_selected: source_id === answer,
  }))
  return (
    <ChoiceRow
      field={field}
      text={options.find(({ is_selected }) => is_selected)?.name}
      prompt={translate("retailExcution.select")}
      mark={answer ? "pencil" : "chevron-forward"}
      onPress={() =>
        void pick(field, {
          title: field.name,
          getOptions: () => options,
          onSubmit: ([option]) => answers.write(field, option?._id),
        })
      }
    />
  )
})

const Typed = (props: Parameters<typeof TextRow>[0]) => (
  <TextRow
    {...props}
    placeholder={translate("retailExcution.TapToEnter")}
    autoCapitalize="none"
    autoCorrect={false}
  />
)

/**
 * Fields of other types, such as a unit of measure, aren't shown, and keep the value with which they came.
 */
export const kinds: FieldKinds<SheetField> = {
  Text: { Widget: (props) => <Typed {...props} takesLines />, empty: "" },
  String: { Widget: Typed, empty: "" },
  Number: { Widget: (props) => <Typed {...props} keyboardType={anyNumber} />, empty: "" },
  Boolean: { Widget: BooleanRow, empty: null },
  Date: { Widget: DateRow, empty: null },
  List: { Widget: ListRow, empty: undefined },
  Media: { Widget: MediaRow, empty: null },
  Image: { Widget: ImageRow, empty: null },
  Heading: {
    Widget: ({ field }) => (
      <Text role="heading" style={styles.heading}>
        {field.name}
      </Text>
    ),
    empty: null,
  },
  Separator: { Widget: () => <View style={styles.gap} />, empty: null },
}

const styles = StyleSheet.create({
  toggle: { justifyContent: "space-between" },
  heading: { padding: 16, fontSize: 16, fontWeight: "bold", color: color.palette.grey_600 },
  gap: { height: 30 },
})
