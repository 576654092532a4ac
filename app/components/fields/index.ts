export { ChoiceRow, SwitchRow } from "./choice-row"
export { DateDialog, DateRow } from "./date-row"
export { Field, FieldsFrame, useAnswer, useForm } from "./fields-frame"
export {
  type Answers,
  type BasicField,
  type FieldKind,
  type FieldKinds,
  type FieldProps,
  missingFields,
  sentAnswer,
} from "./kinds"
export { PhotoRow } from "./photo-row"
export { Label, Mark, rowStyles, textOf } from "./row"
export { TextRow } from "./text-row"
