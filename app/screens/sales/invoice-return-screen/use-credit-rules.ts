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

/**
 * Whether the selected client may buy the basket. If a check fails, the reason is shown. The calling
 * component has to be an observer.
 */
export const useCreditRules = () => {
  const stores = useStores()
  const { client, debt, credit, isOnCredit } = read(stores)
  const [isAsked, setIsAsked] = useState(false)

  const problem = debtProblem(client, debt) ?? (isOnCredit ? creditProblem(credit) : undefined)
  // A payment or a new balance has solved the problem.
  if (isAsked && !problem) setIsAsked(false)

  const allowed = (isAllowed: boolean) => {
    setIsAsked(!isAllowed)
    return isAllowed
  }
  return {
    /** The problem to be shown, after a check has failed. */
    problem: isAsked ? problem : undefined,
    dismiss: () => setIsAsked(false),
    mayBuyMore: () => allowed(!debtProblem(client, debt)),
    /** Whether a submission depends on the client's debt. */
    hangsOnDebt: () => {
      const now = read(stores)
      return isDebtLimited(now.client) || (now.isOnCredit && (now.credit.limit ?? null) !== null)
    },
    /** Reads the stores again, since the debt may have become known after the button was pressed. */
    maySubmit: () => {
      const now = read(stores)
      return allowed(!(now.isOnCredit && isBeyondCredit(now.credit)) && !debtProblem(now.client, now.debt, 1))
    },
  }
}
