import type { FormResult } from "../../services/api/models/forms"
import { setters } from "../extensions/setters"
import { plannedStore } from "../store-model"

/** One that was just sent from here has no id yet, and names its client by id. */
export type SubmittedForm = Partial<Omit<FormResult, "setAttributes">> & { readonly client?: string }

export const FormStoreModel = plannedStore("FormStore", "refreshForms")
  .volatile(() => ({
    /** The form that is being filled, or whose results are looked at. */
    selectedFormData: {} as { formId?: string; formTitle?: string },
    /** The result to show or to print. */
    selectedFormHistory: {} as SubmittedForm,
  }))
  .actions((self) =>
    setters(self, {
      updateSelectedFormData: "selectedFormData",
      updateSelectedFormHistory: "selectedFormHistory",
    }),
  )
