import { type RootStore, useStores } from "../../models"

/** The selected client's present credit, and how much of it the basket would use. */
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

/** The calling component has to be an observer. */
export const useCredit = () => creditOf(useStores())
