import { filling } from "./filling"
import { FormState } from "./form-state"
import { history } from "./history"
import { printLines } from "./print-lines"

/** The forms, what is being answered in them, and what was sent in before. */
export const FormStoreModel = FormState.actions(filling)
  .actions(history)
  .actions((self) => ({
    printHistoryForms: (): Promise<void> => printLines(self.rootStore),
  }))
