import type { Database, ValuesOf } from "../database/engine/types"
import { recordIds } from "../database/record-ids"
import { database, storeReceived } from "../database/records"
import type { FormDetails } from "../services/api/models/forms"
import { readKept } from "../utils/kept-json"
import { missing } from "../utils/missing"
import { containing } from "../utils/text"
import { attempt } from "./attempt"
import { formsInOrders } from "./open-orders"

const listed = ["_id", "name"] as const
const byName = "SORT(name ASC)"
const isOwn = "only_in_orders != true"

/** A form has changed, and may have left questions behind. To look for them among thousands takes a cheap phone seconds. */
let areQuestionsLeft = false

/** The company's forms. Holds no state: make one where you need it. */
export class FormHelper {
  /** Answers nothing for a form that can't be read either, so that it is fetched anew. */
  getFormById(id: string) {
    return attempt(() => database().get("Form", id), undefined)
  }

  /** All forms, as lists show them. */
  async getSortForms() {
    return database().select("Form", listed, `${isOwn} ${byName}`).toArray()
  }

  async searchForms(text: string) {
    if (!text) return this.getSortForms()
    const [query, ...ways] = containing(text, "name")
    return database()
      .select("Form", listed, `(${query}) AND ${isOwn} ${byName}`, ...ways)
      .toArray()
  }

  /** Takes over forms as they were received, each field under the key that it has across all forms. */
  updateForms(forms: readonly ValuesOf<"Form">[]) {
    const changedAt = new Map(
      database()
        .select("Form", ["_id", "updatedAt"])
        .map(({ _id, updatedAt }) => [_id, updatedAt]),
    )
    areQuestionsLeft ||= forms.some(({ _id = "", updatedAt }) => changedAt.get(_id) !== updatedAt)
    return storeReceived("Form", forms, (form) => ({ ...form, only_in_orders: false }))
  }

  /**
   * Those that work orders ask for and this phone doesn't know: made since, or not his to fill otherwise. With the
   * latter's earlier versions, if they may have changed.
   */
  getFormsLackingInOrders(haveChanged = false) {
    const db = database()
    const asked = new Map(formsInOrders(db).map((form) => [form._id, form]))
    return [...asked.values()].filter(({ _id }) => {
      const known = db.get("Form", _id)
      return !known || (haveChanged && known.only_in_orders)
    })
  }

  /** One that has come meanwhile is his own. */
  async addFormOfOrders(form: ValuesOf<"Form">) {
    const known = database().get("Form", form._id ?? "")
    if (!known || known.only_in_orders) await storeReceived("Form", [{ ...form, only_in_orders: true }])
  }

  /** What a form asks, in its order. Fails when the form isn't on the phone. */
  async getFormDetails(formId: string) {
    const form = database().get("Form", formId)
    if (!form) throw missing(`form ${formId}`)
    return form.fields.map(({ type, name, key, options, required }) => ({
      type,
      name,
      key,
      options: [...options],
      required,
    }))
  }
}

type Fields = readonly Omit<FormDetails, "setAttributes">[]
type OpenForms = Readonly<Record<string, Fields>>
const visitId = recordIds.CURRENT_VISIT_ID

/** The forms of the running visit that aren't submitted yet, with what is answered in them, by their keys. */
export const openForms = (db = database()): OpenForms => readKept(db.get("Visit", visitId)?.open_forms, {})

/** Keeps these forms as they are for the running visit, as part of a transaction. Without fields, one is forgotten. */
export const keepOpenForms = (db: Database, forms: OpenForms) => {
  if (!db.get("Visit", visitId)) return
  // A list that was open when the application ended doesn't open by itself.
  const isLasting = (name: string, value: unknown) => (name === "showSignleSelect" ? undefined : value)
  db.save("Visit", { _id: visitId, open_forms: JSON.stringify({ ...openForms(db), ...forms }, isLasting) })
}

/** When all forms came: the others are no longer the representative's to fill, unless a work order asks for them. */
export const keepOnlyForms = (db: Database, ids: readonly string[]) => {
  const inOrders = formsInOrders(db).map(({ _id }) => _id)
  const kept = [...ids, ...inOrders]
  areQuestionsLeft ||= db.list("Form", "NOT _id IN $0", kept).length > 0
  db.deleteAll("Form", "NOT _id IN $0", kept)
  db.updateAll("Form", { only_in_orders: true }, "NOT _id IN $0", ids)
  if (!areQuestionsLeft) return
  areQuestionsLeft = false
  const asked = db.list("Form").map(({ fields }) => fields.map(({ _id }) => _id))
  db.deleteAll("FormFields", "NOT _id IN $0", asked.flat())
}
