import { type ParamListBase, useNavigation } from "@react-navigation/native"
import type { NativeStackNavigationProp } from "@react-navigation/native-stack"
import { observer } from "mobx-react-lite"
import { useState } from "react"
import { CreditDisabled } from "../../../components/credit-disabled"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { creditProblem } from "../../../sales/limits"

/** Stands over the catalogue of an invoice for as long as the client can't buy on credit. */
export const CreditCheck = observer(function CreditCheck() {
  const navigation = useNavigation<NativeStackNavigationProp<ParamListBase>>()
  const { mapStore, networkInfoStore, salesPaymentStore, salesStore } = useStores()
  const { isConnected, wasOffline } = networkInfoStore
  const client = mapStore.selectedClient
  const [isExceedingKnown, setIsExceedingKnown] = useState(false)

  const { basketStructure, structure, cashSalesInvoice, invoice } = salesStore
  const isOnCredit = basketStructure === "invoice" && structure === "inv" && !cashSalesInvoice
  if (!isOnCredit || client?.payment_type === "cash") return null
  const problem = creditProblem({
    isConnected,
    wasOffline,
    balance: salesPaymentStore.clientBalance?.total_balance,
    limit: client?.financials?.creditLimit,
    total: invoice.total,
  })
  if (!problem || (problem === "exceeded" && isExceedingKnown)) return null

  const isExceeded = problem === "exceeded"
  return (
    <CreditDisabled
      Connected={isConnected}
      wasOffline={problem === "unknown"}
      title={isExceeded ? translate("invoiceReturnScreen.invoiceLimit") : undefined}
      hideMe={isExceeded ? () => setIsExceedingKnown(true) : navigation.goBack}
      goToPay={() => navigation.navigate("clientBalanceScreen")}
      // What fails leaves this as it is.
      tryAgain={() => void salesPaymentStore.getClientBalanceCounters(true).catch(() => {})}
    />
  )
})
