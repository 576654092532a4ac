import { reaction } from "mobx"
import { addDisposer } from "mobx-state-tree"
import { written } from "../../database/records"
import { keepOpenForms } from "../../helpers/form-helper"
import { reporting } from "../../utils/failures"
import { filling } from "./filling"
import { FormState } from "./form-state"
import { history } from "./history"
import { printLines } from "./print-lines"

/** The forms, what is being answered in them, and what was sent in before. */
export const FormStoreModel = FormState.actions(filling)
  .actions(history)
  .actions((self) => ({
    /** The phone can end the application at any moment. */
    afterCreate() {
      const keep = (forms: typeof self.formDetails | undefined) =>
        forms &&
        reporting("keeping the answers", () => written((db) => keepOpenForms(db, Object.fromEntries(forms))))
      // Not the one that is just being submitted, nor for each key.
      addDisposer(
        self,
        reaction(() => (self.isLoading ? undefined : self.formDetails), keep, { delay: 1000 }),
      )
    },
    printHistoryForms: (): Promise<void> => printLines(self.rootStore),
  }))
