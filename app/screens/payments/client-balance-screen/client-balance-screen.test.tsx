import { render, screen, waitFor } from "@testing-library/react-native"
import { stacked } from "../../../components/navigating/testing"
import { translate } from "../../../i18n"
import { RootStoreProvider } from "../../../models"
import { phoneAtClient } from "../../../models/visit-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { currencyFormat } from "../../../utils"
import { ClientInvoiceDetailsScreen } from "../client-invoice-details-screen"
import { ClientBalanceScreen } from "."

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("the lines of an invoice tell what its paper tells, tax included", async () => {
  const { stores } = await phoneAtClient("lines")
  const { salesPaymentStore: payments } = stores
  await payments.getFullInvoiceCards()
  const taxed = payments.fullInvoiceArray.find(({ items }) => items[0]?.tax.type === "additive")!
  payments.setInvoiceCardById([{ ...taxed, items: taxed.items.slice(0, 1) }])
  render(
    <RootStoreProvider value={stores}>
      {stacked({ details: ClientInvoiceDetailsScreen }).view}
    </RootStoreProvider>,
  )
  expect(screen.getByText(currencyFormat(taxed.items[0]?.line_total, taxed.currency))).toBeTruthy()
})

test("invoices that are still to come aren't missing, whatever else has failed", async () => {
  const { stores } = await phoneAtClient("slow-invoices")
  const company = office.world("slow-invoices")
  company.fail({ call: "GET /sales/bankslists", status: 500, times: 0 })
  company.fail({ call: "GET /sales/fullinvoices", delayMs: 500 })
  render(
    <RootStoreProvider value={stores}>
      {stacked({ clientBalanceScreen: ClientBalanceScreen }).view}
    </RootStoreProvider>,
  )
  const shows = (key: "loading" | "noInvoices") =>
    screen.queryAllByText(translate(`clientBalanceScreen.${key}`)!).length > 0
  expect(shows("loading")).toBe(true)
  await waitFor(() => expect(shows("loading")).toBe(false))
  expect(shows("noInvoices")).toBe(false)
})
