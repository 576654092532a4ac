import { reaction } from "mobx"
import { addDisposer } from "mobx-state-tree"
import { AppState } from "react-native"
import { written } from "../../database/records"
import { keepOpenForms } from "../../helpers/form-helper"
import { reporting } from "../../utils/failures"
import { filling } from "./filling"
import { FormState } from "./form-state"
import { history } from "./history"
import { printLines } from "./print-lines"

/** The forms, the answers that are being given, and the submitted results. */
export const FormStoreModel = FormState.actions(filling)
  .actions(history)
  .actions((self) => ({
    /** Stores the answers while they are given: the phone can end the application at any moment. */
    afterCreate() {
      let pause: ReturnType<typeof setTimeout> | undefined
      const keep = () => {
        clearTimeout(pause)
        pause = undefined
        const forms = Object.fromEntries(self.formDetails)
        void reporting("keeping the answers", () => written((db) => keepOpenForms(db, forms)))
      }
      const changed = () => {
        clearTimeout(pause)
        // A text is kept when the typing pauses, everything else at once.
        if (self.isTyping) pause = setTimeout(keep, 1000)
        else keep()
      }
      // Not while a form is being submitted: that transaction deletes the answers, and this would store them again.
      const stop = reaction(
        () => (self.isLoading ? undefined : self.formDetails),
        (forms) => forms && changed(),
      )
      const leaving = AppState.addEventListener("change", () => pause && keep())
      addDisposer(self, stop)
      addDisposer(self, () => leaving.remove())
    },
    printHistoryForms: (): Promise<void> => printLines(self.rootStore),
  }))
