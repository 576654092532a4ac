import { observer } from "mobx-react-lite"
import { useState } from "react"
import { useNavigation } from "../../../components/navigating"
import { useStores } from "../../../models"
import { creditProblem } from "../../../sales/limits"
import { CreditBox } from "../credit-box"
import { useCredit } from "../use-credit"

/** Covers the catalogue of an invoice while the client can't buy on credit. */
export const CreditCheck = observer(function CreditCheck() {
  const navigation = useNavigation()
  const { salesPaymentStore, salesStore } = useStores()
  const credit = useCredit()
  const [isExceedingKnown, setIsExceedingKnown] = useState(false)

  if (salesStore.kind.route !== "salesInvoice" || !credit.isOnCredit) return null
  const problem = creditProblem(credit)
  if (!problem || (problem === "exceeded" && isExceedingKnown)) return null
  return (
    <CreditBox
      problem={problem}
      onDismiss={problem === "exceeded" ? () => setIsExceedingKnown(true) : navigation.goBack}
      // Without an answer, the client stays blocked, and the balance can be requested again.
      getBalance={() => salesPaymentStore.getClientBalanceCounters(true)}
    />
  )
})
