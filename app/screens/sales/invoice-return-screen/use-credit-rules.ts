import { useState } from "react"
import { useStores } from "../../../models"
import { creditProblem, debtProblem, isBeyondCredit } from "../../../sales/limits"

/** Whether the selected client may buy what is in the basket. Whoever asks in vain has the reason shown. To be used by observers. */
export const useCreditRules = () => {
  const { mapStore, networkInfoStore, salesPaymentStore, salesStore } = useStores()
  const { isConnected, wasOffline } = networkInfoStore
  const { cashSalesInvoice, invoice } = salesStore
  const client = mapStore.selectedClient
  const { clientBalance, clientDebt } = salesPaymentStore
  const [isAsked, setIsAsked] = useState(false)

  const credit = {
    isConnected,
    wasOffline,
    balance: clientDebt.total_balance,
    limit: client?.financials?.creditLimit,
    total: invoice.total,
  }
  const isOnCredit = invoice.items.length > 0 && client?.payment_type !== "cash" && !cashSalesInvoice
  const known = { ...credit, balance: clientBalance && credit.balance }
  const problem = debtProblem(client ?? {}, clientDebt) ?? (isOnCredit ? creditProblem(known) : undefined)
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
    mayBuyMore: () => allowed(!debtProblem(client ?? {}, clientDebt)),
    maySubmit: () =>
      allowed(!(isOnCredit && isBeyondCredit(credit)) && !debtProblem(client ?? {}, clientDebt, 1)),
  }
}
