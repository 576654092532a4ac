import { database } from "../../database/records"
import { openTestDatabase } from "../../database/testing"
import { Api } from "../../services/api"
import { ClientPaymentBalance } from "../../services/api/models/sales"
import { formatRequestToRealm } from "../../services/offline/queue-storage"
import { Environment } from "../environment"
import { createRootStore } from "../root-store/root-store"

const told = {
  client_id: "client",
  total_balance: 900,
  total_invoice: 1000,
  total_payment: 100,
  total_return: 0,
  total_invoice_exceeding_grace: 500,
}

test.each([
  {
    title: "an invoice on credit",
    document: { total: 300 },
    changes: { total_balance: 1200, total_invoice: 1300 },
  },
  {
    title: "a cash sale",
    document: { total: 300, payment: { amount: 300 } },
    changes: { total_invoice: 1300, total_payment: 400 },
  },
  {
    title: "an invoice with a return",
    document: { total: 200, return_total: 100 },
    changes: { total_balance: 1100, total_invoice: 1300, total_return: 100 },
  },
  {
    title: "a return",
    document: { total: -300, return_total: 300 },
    changes: { total_balance: 600, total_return: 300, total_invoice_exceeding_grace: 200 },
  },
  {
    title: "a payment",
    document: { amount: 300 },
    changes: { total_balance: 600, total_payment: 400, total_invoice_exceeding_grace: 200 },
  },
  {
    title: "a payment of more than is overdue",
    document: { amount: 550 },
    changes: { total_balance: 350, total_payment: 650, total_invoice_exceeding_grace: 0 },
  },
  { title: "a refused payment", document: { amount: 300 }, refusal: "No", changes: {} },
  { title: "another client's payment", document: { amount: 300, client_id: "other" }, changes: {} },
])("$title counts in all figures of a client while it waits", async ({ document, refusal, changes }) => {
  await openTestDatabase()
  const { mapStore, salesPaymentStore: payments } = createRootStore(new Environment(new Api()))
  database().save("Client", { client_id: "client" })
  await mapStore._updateSelectedClient("client")
  payments.setClientBalanceCounters([new ClientPaymentBalance(told)])
  const body = { sync_id: "waiting", client_id: "client", ...document }
  const type = "amount" in document ? "payments" : "fullinvoices"
  database().save("UnSynced", { ...formatRequestToRealm(body, type, type), refusal })

  payments.countWaiting()
  expect(payments.clientDebt).toMatchObject({ ...told, ...changes })
})
