import { NavigationContext } from "@react-navigation/native"
import { action, computed, observable } from "mobx"
import {
  createContext,
  Fragment,
  memo,
  type ReactElement,
  type ReactNode,
  useContext,
  useEffect,
  useMemo,
  useState,
} from "react"
import type { TextInput } from "react-native"
import { latestQuestion } from "../../utils/latest-question"
import { showFailure } from "../../utils/toast"
import type { PickerOption } from "../picker-action-sheet"
import type { Answers, BasicField, FieldKinds, FieldProps } from "./kinds"
import { OpenedPicker, type Picker } from "./opened-picker"

type Dialog = (close: () => void) => ReactElement

type Form = {
  kinds: FieldKinds
  answers: Answers
  isReadOnly: boolean
  /** The mounted text inputs, so that a label or the keyboard can focus them. */
  inputs: Map<BasicField, TextInput | null>
  /** Shows a dialog over the form, such as a camera or a date picker. It replaces the one before. */
  open: (dialog: Dialog) => void
  /** Lets the user choose from a list once it is loaded, unless something else was opened meanwhile. */
  pick: <Option extends PickerOption>(field: BasicField, picker: Picker<Option>) => Promise<void>
  /** Whether the options of the field are being loaded. */
  isLoading: (field: BasicField) => boolean
}

const FormContext = createContext({} as Form)
export const useForm = () => useContext(FormContext)

type FieldsFrameProps<Field extends BasicField> = {
  kinds: FieldKinds<Field>
  answers: Answers<Field>
  isReadOnly?: boolean
  children: ReactNode
}

/**
 * Joins the fields inside it to one form: a `Field` renders what its row in `kinds` says, and keeps its
 * answer in `answers`. Both must stay the same objects while the form is open: otherwise each typed key
 * renders all fields.
 */
export const FieldsFrame = <Field extends BasicField>({
  kinds,
  answers,
  isReadOnly = false,
  children,
}: FieldsFrameProps<Field>) => {
  const [dialog, setDialog] = useState<ReactElement>()
  const [tools] = useState(() => {
    const lists = latestQuestion()
    const loading = observable.box<BasicField | undefined>(undefined, { deep: false })
    const setLoading = action((field?: BasicField) => loading.set(field))
    const forget = () => {
      lists.forget()
      setLoading()
    }
    let opened = 0
    const open = (show: Dialog) => {
      forget()
      // A sheet calls this after its closing animation, when another dialog may already be open.
      const close = () => setDialog((current) => (current === dialog ? undefined : current))
      const dialog = <Fragment key={++opened}>{show(close)}</Fragment>
      setDialog(dialog)
    }
    return {
      forget,
      open,
      isLoading: (field: BasicField) => loading.get() === field,
      async pick<Option extends PickerOption>(field: BasicField, picker: Picker<Option>) {
        try {
          const answer = picker.getOptions()
          setLoading(answer instanceof Promise ? field : undefined)
          await lists.ask(Promise.resolve(answer), (options) =>
            open((close) => <OpenedPicker {...picker} options={options} onClose={close} />),
          )
        } catch (error) {
          forget()
          showFailure(error)
        }
      },
    }
  })

  // A list that is still loading must not open over the next screen.
  const navigation = useContext(NavigationContext)
  useEffect(() => navigation?.addListener("blur", tools.forget), [navigation, tools])

  const form = useMemo(
    // Safe to cast: `kinds` and `answers` only ever get fields of this form.
    () => ({ ...tools, kinds, answers, isReadOnly, inputs: new Map() }) as unknown as Form,
    [tools, kinds, answers, isReadOnly],
  )
  return (
    <FormContext value={form}>
      {children}
      {dialog}
    </FormContext>
  )
}

/** One field of the form. Renders nothing for a kind that the form doesn't know. */
export const Field = memo(function Field({ field, next }: FieldProps) {
  const { Widget } = useForm().kinds[field.type] ?? {}
  return Widget ? <Widget field={field} next={next} /> : null
})

/** The answer of one field, for an observer: typing in another field doesn't render it again. */
export const useAnswer = (field: BasicField) => {
  const { answers } = useForm()
  return useMemo(() => computed(() => answers.valueOf(field)), [answers, field]).get()
}
