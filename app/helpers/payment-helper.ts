import { database } from "../database/records"

type Paid = {
  readonly amount: number
  readonly LinkedTxn?: { readonly Txn_serial_number: { formatted: string } }
}

/** The money that clients paid. Holds no state. */
export const PaymentHelper = {
  /** What waiting payments pay of each invoice, by the invoice's number. The back office doesn't know of them yet. */
  getWaitingByInvoice() {
    const paid = new Map<string, number>()
    for (const { payload } of database().select("UnSynced", ["payload"], "type == 'payments'")) {
      const { amount, LinkedTxn }: Paid = JSON.parse(payload)
      const invoice = LinkedTxn?.Txn_serial_number.formatted
      if (invoice) paid.set(invoice, (paid.get(invoice) ?? 0) + amount)
    }
    return paid
  },
}
