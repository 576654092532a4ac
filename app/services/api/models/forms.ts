import type { ValuesOf } from "../../../database/engine/types"
import {
  type FormAnswers,
  type FormFieldState,
  type FormFieldType,
  type FormOption,
  formFieldInitialState,
  formOption,
} from "../../../utils/form-answers"
import { imageAddress, type ReceivedMedia } from "./media"
import { each, field, list, model, orElse, received, text, unfilled } from "./response-model"

/** A text that may be sent without a value. It becomes empty, so that the form isn't lost. */
const said = (name: string) => field("", orElse(name, ""))

const asked = {
  type: field<FormFieldType | "">("", orElse("type", "")),
  name: said("name"),
  key: said("key"),
  required: field(false, ({ required }: { required?: unknown }) => required === true),
  // An option without a text can't be chosen.
  options: list<string>(({ options }: { options?: (string | null)[] | null }) =>
    (options ?? []).map((option) => `${option ?? ""}`).filter(Boolean),
  ),
}
class FormField extends model(asked) {}

/** A form that the representative may fill. */
export class Form extends model({
  _id: text,
  name: said("name"),
  createdAt: said("createdAt"),
  updatedAt: said("updatedAt"),
  // Several forms can use the same key, so a field is stored under its key and its form's id.
  fields: list<ValuesOf<"FormFields">>(({ _id, fields }: { _id: string; fields?: object[] | null }) =>
    (fields ?? []).map((given) => {
      const formField = FormField.from(given)
      return { ...formField, _id: `${formField.key}${_id}` }
    }),
  ),
}) {}

/** One field of an open form: what it asks, what it shows and the answer so far. */
export class FormDetails extends model({
  ...asked,
  options: list<FormOption>((given: object) => FormField.from(given).options.map(formOption)),
  payload: field<unknown>(null, unfilled),
  /** None for a kind of field that this version doesn't know. */
  state: field<FormFieldState | undefined>(
    () => ({}),
    ({ type }: { type: FormFieldType }) => formFieldInitialState[type] && { ...formFieldInitialState[type] },
  ),
}) {}

/** A form that was filled and sent. */
export class FormResult extends model({
  ...each(text, "_id", "client_name", "time", "user_name"),
  results: field<FormAnswers>(() => []),
  serial_number: field<{ formatted?: string; identifier?: string | number; count?: number }>(() => ({})),
}) {}

export class Reminder extends model({
  ...each(received<string>(), "_id", "name", "content", "visibility", "createdAt", "updatedAt", "sync_id"),
  photo: received<string | null | undefined>(),
  ...each(received<string[]>(), "clients", "reps", "teams", "company_namespace"),
  disabled: received<boolean>(),
  creator: received<ValuesOf<"Creator">>(),
  ...each(received<number>(), "from", "to"),
  /** JSON text, as it is stored. */
  cover_photo: received<string>(({ cover_photo: cover }: { cover_photo?: ReceivedMedia | null }) =>
    JSON.stringify(cover ? { _id: cover._id, uri: imageAddress(cover) } : {}),
  ),
}) {}

/** A file about a product that the representative may show to clients. */
export class AssignedProductMedia extends model({
  ...each(text, "_id", "name"),
  url: field("", orElse("url", "")),
  caption: field("", orElse("caption", "")),
  type: field("pdf"),
  isClicked: field(false, unfilled),
  pathInStorage: field<string | null>(null, unfilled),
}) {}
