import { useStores } from "../../models"

/** What is known of the selected client's credit, and what his basket would take of it. To be used by observers. */
export const useCredit = () => {
  const { mapStore, networkInfoStore, salesPaymentStore, salesStore } = useStores()
  const { isConnected, wasOffline } = networkInfoStore
  const { clientBalanceCounters, clientDebt } = salesPaymentStore
  const { payment_type, financials } = mapStore.selectedClient ?? {}
  return {
    isOnCredit: payment_type !== "cash" && !salesStore.cashSalesInvoice,
    isConnected,
    wasOffline,
    isBalanceMissing: clientBalanceCounters === -1,
    balance: clientDebt.total_balance,
    limit: financials?.creditLimit,
    total: salesStore.invoice.total,
  }
}
