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
  // A payment or a new balance has solved the problem meanwhile.
  if (isAsked && !problem) setIsAsked(false)

  const allowed = (isAllowed: boolean) => {
    setIsAsked(!isAllowed)
    return isAllowed
  }
  return {
    /** The problem that keeps the client from buying, once it stood in the way. */
    problem: isAsked ? problem : undefined,
    dismiss: () => setIsAsked(false),
    mayBuyMore: () => allowed(!debtProblem(client, clientDebt)),
    maySubmit: () => allowed(!(isOnCredit && isBeyondCredit(credit)) && !debtProblem(client, clientDebt, 1)),
  }
}
