/*
 * Runs the checkout screen with real stores against a test office, to check when pressing submit
 * may send an invoice. Each test fills a basket, renders the screen in a test navigator and
 * presses the button, while the office delays an answer or changes a total. The native alert is
 * mocked, so a test decides itself whether and when the confirmation is answered. The outcome is
 * read from the calls that reached the office.
 */
import { act, fireEvent, render, screen } from "@testing-library/react-native"
import { Alert } from "react-native"
import { stacked } from "../../../components/navigating/testing"
import { translate } from "../../../i18n"
import { RootStoreProvider } from "../../../models"
import { seller } from "../../../models/sales-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { until } from "../../../utils/testing"
import { InvoiceReturnScreen } from "."

/**
 * One office serves all tests. They stay apart because each seller gets a namespace of its own.
 */
let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("an invoice isn't sent at another total than the one that showed when the person pressed", async () => {
  const { open, add, salesStore, stores, posted, world } = await seller(office, "seen", { pricedBy: "live" })
  await open("salesInvoice")
  await add(0, 4)
  const { view } = stacked({ invoiceReturnScreen: InvoiceReturnScreen })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  await act(() => salesStore.setupBasket())

  let sendNow: (() => void) | undefined
  // The mock keeps the handler of the confirming button instead of calling it, so the confirmation
  // stays open until the test calls `sendNow`.
  jest.spyOn(Alert, "alert").mockImplementation((_title, _message, buttons = []) => {
    sendNow = buttons.find(({ text }) => text === translate("salesOrderCartScreen.sendNow"))?.onPress
  })
  fireEvent.press(screen.getByText(translate("common.submit")!))
  await act(() => until(() => sendNow))
  // While the confirmation is open, a promotion ends, which changes the total.
  const [{ _id }] = world.tables.carts.slice() as [{ _id: string }]
  // The screen has already captured the invoice with its earlier total at this point. The new
  // total reaches the store with the next line, before the confirmation is answered.
  world.tables.carts.put({ _id, total: 6090 })
  await act(() => salesStore.setupBasket(true))
  await act(async () => sendNow?.())
  // The store does its work in order, so this ends after the invoice.
  await act(() => salesStore.setupBasket())
  // Shows that the new total did arrive; otherwise the empty list below would prove nothing about
  // a changed total.
  expect(salesStore.invoice.total).toBe(6090)
  expect(posted("fullinvoices")).toEqual([])
})

// The client's debt from the seeded invoices is above these limits; the basket alone is below.
test.each([
  { payment_type: "credit", financials: { credit_limit: 30_000 } },
  { payment_type: "cash", enable_invoice_balance_limit: true, invoice_balance_limit: 30_000 },
])("nobody buys beyond his limit because what he owes comes late: $payment_type", async (client) => {
  // Gives "late-credit" and "late-cash", so the client that one case changes isn't seen by the
  // other.
  const namespace = `late-${client.payment_type}`
  const { tables } = office.world(namespace)
  const [{ _id }] = tables.clients.slice(0, 1) as [{ _id: string }]
  tables.clients.put({ _id, ...client })
  const { open, add, salesStore, stores, posted, world } = await seller(office, namespace)
  await open("salesInvoice")
  await add(0, 4)
  // The 500 ms are far below the 10 seconds that a submission waits, so the debt becomes known
  // during the wait and the check has to use it.
  world.fail({ call: "GET /sales/clientbalancesummary", delayMs: 500 })
  const { view } = stacked({ invoiceReturnScreen: InvoiceReturnScreen })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  await act(() => salesStore.setupBasket())
  // The reset drops earlier calls and any answer that another test gave to the alert.
  const asked = jest.spyOn(Alert, "alert").mockReset()
  await act(async () => fireEvent.press(screen.getByText(translate("common.submit")!)))
  // Waits for either outcome, the confirmation or the offer to pay, so that a wrong confirmation
  // fails at the expectation below and not by a timeout.
  await act(() =>
    until(() => asked.mock.calls.length || screen.queryByText(translate("invoiceReturnScreen.payNow")!)),
  )
  expect(asked).not.toHaveBeenCalled()
  expect(posted("fullinvoices")).toEqual([])
})

test("an invoice that is on its way is said to be sent, also while what the client owes is still coming", async () => {
  const { open, add, salesStore, stores, world } = await seller(office, "on-its-way")
  await open("salesInvoice")
  await add(0, 1)
  // The balance takes 2000 ms, longer than `findByText` waits by default, so the text has to
  // appear before the debt is known. The 500 ms for the invoice keep the sending state visible
  // long enough to be found.
  world.fail({ call: "GET /sales/clientbalancesummary", delayMs: 2000 })
  world.fail({ call: "POST /sales/fullinvoices", delayMs: 500 })
  const { view } = stacked({ invoiceReturnScreen: InvoiceReturnScreen })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  await act(() => salesStore.setupBasket())
  jest
    .spyOn(Alert, "alert")
    .mockImplementation((_title, _message, buttons = []) =>
      buttons.find(({ text }) => text === translate("salesOrderCartScreen.sendNow"))?.onPress?.(),
    )
  fireEvent.press(screen.getByText(translate("common.submit")!))
  await screen.findByText(translate("salesOrderCartScreen.sending")!)
  // Lets the invoice reach the office before the test ends, so that no request is left for the
  // clean-up.
  await act(() => until(() => world.calls("POST /sales/fullinvoices").length))
})
