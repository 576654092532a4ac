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
  /** Whether the form is only looked at. */
  isReadOnly: boolean
  /** The text fields that are on the screen. */
  inputs: Map<BasicField, TextInput | null>
  /** Shows a dialog over the form: a camera, a date picker. There is one at a time. */
  open: (dialog: Dialog) => void
  /** Lets the person choose from a list, once it is there. A list that comes later than something else opens nothing. */
  pick: <Option extends PickerOption>(field: BasicField, picker: Picker<Option>) => Promise<void>
  /** Whether the list of the field is on its way. */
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
 * Makes everything in it one form: a `Field` draws what its row in `kinds` says, and keeps its answer in `answers`. Both
 * must stay the same objects while the form is open, so that a key that is typed draws one field anew.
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
      // A sheet tells of its end when it has gone, and another dialog may be open by then.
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

  // Nothing opens over another screen.
  const navigation = useContext(NavigationContext)
  useEffect(() => navigation?.addListener("blur", tools.forget), [navigation, tools])

  const form = useMemo(
    // The fields of this form are the only ones that its kinds and its answers ever see.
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

/** One field of the form. Of a kind that the form doesn't know, nothing shows. */
export const Field = memo(function Field({ field, next }: FieldProps) {
  const { Widget } = useForm().kinds[field.type] ?? {}
  return Widget ? <Widget field={field} next={next} /> : null
})

/** The answer of the one field, for an observer: a key typed into another doesn't draw it again. */
export const useAnswer = (field: BasicField) => {
  const { answers } = useForm()
  return useMemo(() => computed(() => answers.valueOf(field)), [answers, field]).get()
}
