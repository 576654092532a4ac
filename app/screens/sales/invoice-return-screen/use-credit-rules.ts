import { useState } from "react"
import { type RootStore, useStores } from "../../../models"
import { creditProblem, debtProblem, isBeyondCredit, isDebtLimited } from "../../../sales/limits"
import { creditOf } from "../use-credit"

const read = (stores: RootStore) => {
  const credit = creditOf(stores)
  return {
    client: stores.mapStore.selectedClient ?? {},
    debt: stores.salesPaymentStore.clientDebt,
    credit,
    isOnCredit: credit.isOnCredit && stores.salesStore.invoice.items.length > 0,
  }
}

/** Whether the selected client may buy what is in the basket. Whoever asks in vain has the reason shown. To be used by observers. */
export const useCreditRules = () => {
  const stores = useStores()
  const { client, debt, credit, isOnCredit } = read(stores)
  const [isAsked, setIsAsked] = useState(false)

  const problem = debtProblem(client, debt) ?? (isOnCredit ? creditProblem(credit) : undefined)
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
    mayBuyMore: () => allowed(!debtProblem(client, debt)),
    /** Whether a submission depends on what he owes. */
    hangsOnDebt: () => {
      const now = read(stores)
      return isDebtLimited(now.client) || (now.isOnCredit && (now.credit.limit ?? null) !== null)
    },
    /** By what is known when it is asked: that may be more than what showed at the press. */
    maySubmit: () => {
      const now = read(stores)
      return allowed(!(now.isOnCredit && isBeyondCredit(now.credit)) && !debtProblem(now.client, now.debt, 1))
    },
  }
}
