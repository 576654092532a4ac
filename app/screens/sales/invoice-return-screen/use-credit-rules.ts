import { useState } from "react"
import { useStores } from "../../../models"
import { creditProblem, debtProblem, isBeyondCredit } from "../../../sales/limits"
import { useCredit } from "../use-credit"

/** Whether the selected client may buy what is in the basket. Whoever asks in vain has the reason shown. To be used by observers. */
export const useCreditRules = () => {
  const { mapStore, salesPaymentStore, salesStore } = useStores()
  const client = mapStore.selectedClient ?? {}
  const { clientDebt } = salesPaymentStore
  const credit = useCredit()
  const [isAsked, setIsAsked] = useState(false)

  const isOnCredit = credit.isOnCredit && salesStore.invoice.items.length > 0
  const problem = debtProblem(client, clientDebt) ?? (isOnCredit ? creditProblem(credit) : undefined)
  // It was solved meanwhile, by a payment or an answer.
  if (isAsked && !problem) setIsAsked(false)

  const allowed = (isAllowed: boolean) => {
    setIsAsked(!isAllowed)
    return isAllowed
  }
  return {
    /** Shows while there is one. */
    problem: isAsked ? problem : undefined,
    dismiss: () => setIsAsked(false),
    mayBuyMore: () => allowed(!debtProblem(client, clientDebt)),
    maySubmit: () => allowed(!(isOnCredit && isBeyondCredit(credit)) && !debtProblem(client, clientDebt, 1)),
  }
}
