/*
 * Shows a complete form built from a table of field kinds, and below it the separate choice and
 * text fields. In the form, the frame receives the kinds and the answers, and each row reads its
 * answer and writes it back through them. The answers live in an observable map, so a row that
 * observes its answer renders again when it changes. Submitting checks for missing fields first,
 * then shows either their names or the answers as JSON. The separate fields use plain React state
 * instead.
 */
import { observable, runInAction } from "mobx"
import { observer } from "mobx-react-lite"
import { useState } from "react"
import { View } from "react-native"
import { Button } from "../../../components/button"
import {
  type Answers,
  type BasicField,
  ChoiceRow,
  DateRow,
  Field,
  type FieldKinds,
  type FieldProps,
  FieldsFrame,
  Label,
  missingFields,
  PhotoRow,
  rowStyles,
  SwitchRow,
  sentAnswer,
  TextRow,
  textOf,
  useAnswer,
  useForm,
} from "../../../components/fields"
import { anyNumber, Text } from "../../../components/text"
import { type RootStore, RootStoreProvider } from "../../../models"
import { type FormOption, formOption } from "../../../utils/form-answers"
import { MultiplePickerField, PickerField, TextField, type YesNo, YesNoField } from "../../forms/form-fields"
import { TriStateToggle } from "../../retail-execution/tri-state-toggle"
import { both, type Section } from "../section"

// The only store that the camera uses.
const stores = { networkInfoStore: { isConnected: true } } as RootStore

/**
 * Adds what this form needs to the basic field: `key` is where the answer is stored, and `options`
 * matters only to the list kind.
 */
type DemoField = BasicField & { key: string; options?: string[] }

/**
 * A kind of row made for this form. It must be an observer, or it wouldn't render again after
 * `write` changes the map.
 */
const ListRow = observer(function ListRow({ field }: FieldProps<DemoField>) {
  const { answers, pick } = useForm()
  const text = textOf(useAnswer(field))
  return (
    <ChoiceRow
      field={field}
      text={text}
      prompt={both("Choose", "اختر")}
      mark="chevron-forward"
      onPress={() =>
        void pick(field, {
          title: field.name,
          // Built when the picker asks for it, with the current answer marked as selected. A field
          // without options gives an empty list, not an error.
          getOptions: () =>
            (field.options ?? []).map((name) => ({ _id: name, name, is_selected: name === text })),
          // Takes the first of the chosen options and stores its name. With nothing chosen the
          // answer becomes "", the same value that this kind has as `empty`.
          onSubmit: ([option]) => answers.write(field, option?.name ?? ""),
        })
      }
    />
  )
})

/**
 * The answer has three states: true, false and null for not answered. The strict comparisons keep
 * No apart from no answer, which a plain truth test would merge. On a change, "Yes" writes true,
 * "No" writes false, and a null code passes through as null, which this kind counts as missing.
 */
const YesNoRow = observer(function YesNoRow({ field }: FieldProps) {
  const { answers } = useForm()
  const answer = useAnswer(field)
  return (
    <View style={rowStyles.row}>
      <Label field={field} />
      <TriStateToggle
        label={field.name}
        choices={[
          { code: "No", text: both("No", "لا") },
          { code: "Yes", text: both("Yes", "نعم") },
        ]}
        selected={answer === true ? "Yes" : answer === false ? "No" : null}
        onChange={(code) => answers.write(field, code && code === "Yes")}
      />
    </View>
  )
})

/** A form needs this table, its fields, and an object that holds the answers. */
const kinds: FieldKinds<DemoField> = {
  text: { Widget: TextRow, empty: "" },
  lines: { Widget: (props) => <TextRow {...props} takesLines />, empty: "" },
  number: { Widget: (props) => <TextRow {...props} keyboardType={anyNumber} />, empty: "", toSend: Number },
  switch: { Widget: SwitchRow, empty: false },
  yes_no: { Widget: YesNoRow, empty: null, isMissing: (answer) => answer === null },
  date: { Widget: DateRow, empty: null },
  list: { Widget: ListRow, empty: "" },
  photo: { Widget: PhotoRow, empty: null },
}

/**
 * The order here is the order on the screen and of the keys in the result. Keys must be unique,
 * since two fields with one key would share an answer; `type` must be a key of `kinds`.
 */
const fields: DemoField[] = [
  { key: "name", type: "text", name: both("Shelf", "الرف"), required: true },
  {
    key: "facings",
    type: "number",
    name: both("Facings", "الواجهات"),
    description: both(
      "Count every pack that a customer sees from the aisle, from the left to the right",
      "عُدّ كل عبوة يراها الزبون من الممر، من اليسار إلى اليمين",
    ),
  },
  { key: "clean", type: "yes_no", name: both("Is it clean?", "هل هو نظيف؟"), required: true },
  { key: "promotion", type: "switch", name: both("Promotion", "عرض ترويجي") },
  { key: "until", type: "date", name: both("Until", "حتى") },
  {
    key: "place",
    type: "list",
    name: both("Place", "المكان"),
    options: both("Entrance,Till", "المدخل,الصندوق").split(","),
  },
  { key: "photo", type: "photo", name: both("Photo", "صورة"), required: true },
  { key: "note", type: "lines", name: both("Note", "ملاحظة") },
  { key: "id", type: "text", name: both("Number", "الرقم"), readOnly: true },
]

const FieldsDemo = () => {
  // The initializer runs once per mount, so the form keeps one map for its whole life. No setter
  // is needed, because changes happen inside the map.
  const [answers] = useState<Answers<DemoField>>(() => {
    // The read-only field gets its answer here, as nobody can type one. With `deep: false` the map
    // tracks which value a key holds but leaves the value itself as it was given, so a date or a
    // photo object isn't turned into an observable.
    const kept = observable.map<string, unknown>({ id: "A-17" }, { deep: false })
    return {
      // Undefined for a field that hasn't been written yet.
      valueOf: ({ key }) => kept.get(key),
      // The write is wrapped in an action because MobX by default warns about changes to observed
      // state outside one.
      write: ({ key }, answer) => runInAction(() => kept.set(key, answer)),
    }
  })
  const [result, setResult] = useState("")
  // Reads the answers at the moment of the press, so this component needn't observe them. Missing
  // fields win: with the name and photo unanswered, their labels are listed and no JSON is shown.
  // Otherwise the pairs of key and answer become one object.
  const submit = () => {
    const missing = missingFields(fields, kinds, answers)
    const sent = fields.map((field) => [field.key, sentAnswer(field, kinds, answers)])
    setResult(
      missing.length > 0
        ? `${both("Missing", "ناقص")}: ${missing.map(({ name }) => name).join(", ")}`
        : JSON.stringify(Object.fromEntries(sent)),
    )
  }
  return (
    <RootStoreProvider value={stores}>
      <View style={{ marginHorizontal: -16 }}>
        <FieldsFrame kinds={kinds} answers={answers}>
          {fields.map((field) => (
            <Field key={field.key} field={field} />
          ))}
        </FieldsFrame>
      </View>
      <Button text={both("Submit", "إرسال")} onPress={submit} />
      <Text>{result}</Text>
    </RootStoreProvider>
  )
}

/**
 * Made once, outside the component, so the pickers get the same option objects on every render and
 * a chosen one can be matched to its row.
 */
const colors = both("Red,Green,Blue", "أحمر,أخضر,أزرق").split(",").map(formOption)

/**
 * Fields that show the same question in different presets share one state, so an answer given in
 * one appears in the other.
 */
const FormChoicesDemo = () => {
  const [answer, setAnswer] = useState<YesNo>("NONE")
  const [option, setOption] = useState<FormOption | null>(null)
  // Both pickers can set this, but only the "default" one shows the list. Without that condition
  // the two lists would open on top of each other.
  const [isOpen, setIsOpen] = useState(false)
  const [options, setOptions] = useState<FormOption[]>([])
  const question = both("Which colour?", "أي لون؟")
  return (
    <>
      <YesNoField label={both("Is it clean?", "هل هو نظيف؟")} selected={answer} onSelect={setAnswer} />
      <YesNoField preset="checkbox" selected={answer} onSelect={setAnswer} />
      {(["default", "dark"] as const).map((preset) => (
        <PickerField
          key={preset}
          preset={preset}
          label={question}
          headerText={question}
          items={colors}
          selectedOption={option}
          modalVisible={isOpen && preset === "default"}
          onSelectPress={() => setIsOpen(true)}
          onItemPress={(item) => {
            // The choice and the closing are separate states, so an item press has to set both.
            setOption(item)
            setIsOpen(false)
          }}
        />
      ))}
      {(["default", "bar"] as const).map((preset) => (
        <MultiplePickerField
          key={preset}
          preset={preset}
          label={question}
          data={colors}
          selectedData={options}
          onSubmit={setOptions}
        />
      ))}
      <TextField label={both("Shelf", "الرف")} />
      <TextField label={both("Shelf", "الرف")} floatingLabel />
      <TextField preset="search" label={both("Search", "بحث")} />
    </>
  )
}

export const fieldSections: Section[] = [
  { title: "Form fields", Demo: FieldsDemo },
  { title: "Form choices", Demo: FormChoicesDemo },
]
