import { useNavigation } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useState } from "react"
import { useStores } from "../../../models"
import { creditProblem } from "../../../sales/limits"
import { CreditBox } from "../credit-box"

/** Stands over the catalogue of an invoice for as long as the client can't buy on credit. */
export const CreditCheck = observer(function CreditCheck() {
  const navigation = useNavigation()
  const { mapStore, networkInfoStore, salesPaymentStore, salesStore } = useStores()
  const { isConnected, wasOffline } = networkInfoStore
  const client = mapStore.selectedClient
  const [isExceedingKnown, setIsExceedingKnown] = useState(false)

  const { isFromVan, cashSalesInvoice, invoice } = salesStore
  if (!isFromVan || cashSalesInvoice || client?.payment_type === "cash") return null
  const problem = creditProblem({
    isConnected,
    wasOffline,
    balance: salesPaymentStore.clientBalance && salesPaymentStore.clientDebt.total_balance,
    limit: client?.financials?.creditLimit,
    total: invoice.total,
  })
  if (!problem || (problem === "exceeded" && isExceedingKnown)) return null
  return (
    <CreditBox
      problem={problem}
      onDismiss={problem === "exceeded" ? () => setIsExceedingKnown(true) : navigation.goBack}
      // What fails leaves this as it is.
      getBalance={() => void salesPaymentStore.getClientBalanceCounters(true).catch(() => {})}
    />
  )
})
