import { type TxKey, translate } from "../../../i18n"
import { useStores } from "../../../models"
import type { SelectedProduct } from "../../../models/product-selection-store/product-selection-store"
import { showAlert } from "../../../utils"
import { isUnreadable } from "../../../utils/money"

/** The answer as it was typed and chosen, not yet checked. */
export type Answer = Pick<SelectedProduct, "status" | "item_status_type"> & { feedback: string; note: string }

/** An empty text is accepted: the number isn't typed yet. */
export const isNumeric = (feedback: string) => !isUnreadable(feedback)

/** Returns a check of an answer. If something is missing or wrong, a message names the first problem. */
export const useValidation = () => {
  const { productSelectionStore, representativeStore } = useStores()
  return ({ status, feedback, note, item_status_type }: Answer) => {
    const { repCanSkipItemStatusNote, repCanSkipItemStatusFeedback, repCanSkipItemStatusType } =
      representativeStore.repData.permissions
    const isTypeOffered = productSelectionStore.itemStatusTypes.length > 0
    const problems: readonly (readonly [boolean, TxKey])[] = [
      [!note && !repCanSkipItemStatusNote, "productSelection.repCanSkipItemStatusNote"],
      [!feedback && !repCanSkipItemStatusFeedback, "productSelection.repCanSkipItemStatusFeedback"],
      [
        !item_status_type && !repCanSkipItemStatusType && isTypeOffered,
        "productSelection.repCanSkipItemStatusType",
      ],
      [status === "current_user" && !isNumeric(feedback), "productSelection.currentUserFeedbackHint"],
      [!status, "productSelection.enterDataHint"],
    ]
    const [, problem] = problems.find(([isFound]) => isFound) ?? []
    if (problem) {
      void showAlert({
        title: translate("common.warning"),
        message: translate(problem),
        cancelable: true,
      })
    }
    return !problem
  }
}
