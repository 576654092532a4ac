import { type Instance, types } from "mobx-state-tree"
import type { SelectedClient } from "../../helpers/client-helper"
import type { FormHelper } from "../../helpers/form-helper"
import { dropFiles } from "../../helpers/kept-files-helper"
import type { FormResult } from "../../services/api/models/forms"
import type { FormFieldState } from "../../utils/form-answers"
import { setters } from "../extensions/setters"
import type { OpenWorkOrder } from "../service-store/state"
import { storeModel } from "../store-model"
import { type FormFieldRow, filesIn } from "./form-rows"

type Rows = readonly FormFieldRow[]
const typed = new Set<unknown>(["text", "number", "barcode_scan", "product_barcode_scan"])

type SelectedForm = {
  readonly formId?: string
  readonly formTitle?: string
  /** The work order that it is filled for, if any. */
  readonly order?: Pick<OpenWorkOrder, "_id" | "client">
}

/** Several work orders can ask for the same form, and so can the visit: each has answers of its own. */
export const answersKey = (formId = "", workorder?: string) => (workorder ? `${formId} ${workorder}` : formId)

/** A result that this phone has just submitted has no `_id` yet, and names its client by id. */
export type SubmittedForm = Partial<Pick<FormResult, "_id" | "client_name" | "results" | "serial_number">> & {
  readonly client?: string
  readonly time?: string | number
}

/** What the screens of forms show and change. */
export const FormState = storeModel("FormStore")
  .props({
    refreshingForms: false,
    /** Why the last form could not be recorded. */
    errorMessage: types.maybeNull(types.string),
    /** The address of the next page of submitted results; null after the last page. */
    nextPageUrl: types.maybeNull(types.optional(types.string, "")),
  })
  .volatile(() => ({
    forms: [] as Awaited<ReturnType<FormHelper["getSortForms"]>>,
    /** The fields of every form that was opened in this visit, with their answers, by `answersKey`. */
    formDetails: new Map<string, Rows>() as ReadonlyMap<string, Rows>,
    /** The form that is being filled, or whose results are looked at. */
    selectedFormData: {} as SelectedForm,
    /** The results that are shown, out of all that were loaded. */
    formsHistory: [] as readonly FormResult[],
    fullFormsHistory: [] as readonly FormResult[],
    /** The result to show or to print. */
    selectedFormHistory: {} as SubmittedForm,
    /** Whether the last change was typed text. */
    isTyping: false,
    /** The product whose barcode was read last. */
    productDetails: {} as { readonly name?: string | null },
  }))
  .views((self) => ({
    get selectedKey(): string {
      const { formId, order } = self.selectedFormData
      return answersKey(formId, order?._id)
    },
  }))
  .views((self) => ({
    /** The fields of the selected form. */
    get rows(): Rows {
      return self.formDetails.get(self.selectedKey) ?? []
    },
    /** The client of the shown result, if it is the selected client: of any other, only the name is known. */
    get clientOfHistory(): SelectedClient | undefined {
      const { selectedClient } = self.rootStore.mapStore
      const { client, client_name } = self.selectedFormHistory
      const isHis = client ? client === selectedClient?.client_id : client_name === selectedClient?.name
      return (isHis && selectedClient) || undefined
    },
  }))
  .actions((self) =>
    setters(self, {
      updateRefreshing: "refreshingForms",
      updateError: "errorMessage",
      updateForms: "forms",
      updateFormDetails: "formDetails",
      updateFormsHistory: "formsHistory",
      updateFullFormsHistory: "fullFormsHistory",
      updateSelectedFormHistory: "selectedFormHistory",
      updateNextPageUrl: "nextPageUrl",
      updateProductDetails: "productDetails",
    }),
  )
  .actions((self) => {
    const setRows = (key: string, rows: Rows) =>
      self.updateFormDetails(new Map(self.formDetails).set(key, rows))
    const changeRow = (index: number, change: Partial<FormFieldRow>) => {
      self.isTyping = typed.has(self.rows[index]?.type)
      setRows(
        self.selectedKey,
        self.rows.map((row, place) => (place === index ? { ...row, ...change } : row)),
      )
    }

    return {
      setRows,

      /** For the open work order, unless the form was chosen for another one. */
      updateSelectedFormData(form: SelectedForm) {
        self.selectedFormData = { order: self.rootStore.serviceStore.selectedWorkOrder, ...form }
      },

      /** Closes the form. Its answers stay for the next time it is opened. */
      resetSelectedFormDetailsState() {
        self.status = "idle"
        self.errorMessage = null
        self.selectedFormData = {}
      },

      updateFieldState: (state: FormFieldState, index: number) => changeRow(index, { state: { ...state } }),

      updatePayload(payload: unknown, index: number) {
        const row = self.rows[index]
        changeRow(index, { payload })
        // The file of a picture that was replaced or removed isn't needed any more.
        void dropFiles(filesIn(row && row.payload !== payload ? [row] : []))
      },

      /** Deletes answers that weren't submitted when their visit ends: the next client's form must begin empty. */
      forgetAnswers() {
        const files = [...self.formDetails.values()].flatMap(filesIn)
        self.updateFormDetails(new Map())
        void dropFiles(files)
      },
    }
  })
export interface FormState extends Instance<typeof FormState> {}
