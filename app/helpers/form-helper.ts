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

/**
 * Whether a changed form may have left unused fields in `FormFields`. Searching for them takes a cheap phone
 * seconds, so it is done only then.
 */
let areQuestionsLeft = false

/** The company's forms. Holds no state: make one where you need it. */
export class FormHelper {
  /** Returns undefined also for a form that can't be read, so that the caller fetches it again. */
  getFormById(id: string) {
    return attempt(() => database().get("Form", id), undefined)
  }

  /** The forms that the representative may fill without a work order, by name. */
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

  /** Stores received forms, which the representative may fill with or without a work order. */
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
   * The forms that open work orders ask for and that the phone doesn't have. With `haveChanged`, also those
   * that were stored only for work orders, because the phone may have an old version.
   */
  getFormsLackingInOrders(haveChanged = false) {
    const db = database()
    const asked = new Map(formsInOrders(db).map((form) => [form._id, form]))
    return [...asked.values()].filter(({ _id }) => {
      const known = db.get("Form", _id)
      return !known || (haveChanged && known.only_in_orders)
    })
  }

  /**
   * Stores a form that may only be filled for work orders. If a pull has brought the form meanwhile, the
   * representative may always fill it: then it stays as it is.
   */
  async addFormOfOrders(form: ValuesOf<"Form">) {
    const known = database().get("Form", form._id ?? "")
    if (!known || known.only_in_orders) await storeReceived("Form", [{ ...form, only_in_orders: true }])
  }

  /** The fields of a form, in its order. Fails when the form isn't on the phone. */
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

/** The forms that were begun in the running visit and aren't submitted yet, with their answers, by key. */
export const openForms = (db = database()): OpenForms => readKept(db.get("Visit", visitId)?.open_forms, {})

/**
 * Stores the state of these forms with the running visit, as part of a transaction. A form without fields
 * counts as not begun.
 */
export const keepOpenForms = (db: Database, forms: OpenForms) => {
  if (!db.get("Visit", visitId)) return
  // Don't store that a list of options is open: it would open by itself after a restart.
  const isLasting = (name: string, value: unknown) => (name === "showSignleSelect" ? undefined : value)
  db.save("Visit", { _id: visitId, open_forms: JSON.stringify({ ...openForms(db), ...forms }, isLasting) })
}

/** After a pull of all forms: the others may only be filled for work orders that ask for them. */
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
