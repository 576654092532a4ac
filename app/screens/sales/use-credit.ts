import { type RootStore, useStores } from "../../models"

/** What is known now of the selected client's credit, and what his basket would take of it. */
export const creditOf = ({ mapStore, networkInfoStore, salesPaymentStore, salesStore }: RootStore) => {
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

/** To be used by observers. */
export const useCredit = () => creditOf(useStores())
