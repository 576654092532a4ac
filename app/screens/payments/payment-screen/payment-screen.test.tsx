import { act, fireEvent, render, screen } from "@testing-library/react-native"
import { Empty, stacked } from "../../../components/navigating/testing"
import { SerialActivityHelper } from "../../../helpers/serial-activity-helper"
import { translate } from "../../../i18n"
import { RootStoreProvider } from "../../../models"
import { permit, phoneAtClient } from "../../../models/visit-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { until } from "../../../utils/testing"
import { ClientCashPaymentScreen, ClientChequePaymentScreen } from "."

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

const screens = {
  ...{ clientBalanceScreen: Empty, workOrder: Empty },
  ...{ cash: ClientCashPaymentScreen, cheque: ClientChequePaymentScreen },
}

/** Opens the payment form for an unpaid invoice. */
const begin = async (namespace: string, route: "cash" | "cheque") => {
  const { stores } = await phoneAtClient(namespace)
  await SerialActivityHelper.update({ payment: 8 })
  permit(stores, { repCanPartiallyPayInvoice: true })
  const payments = stores.salesPaymentStore
  await payments.getFullInvoiceCards()
  const { _id } = payments.fullInvoiceArray.find(({ status }) => status === "unpaid")!
  await payments.getInvoiceCardById(_id)
  const { navigation, view } = stacked(screens)
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  await act(async () => navigation.navigate(route, { payById: 1 }))
  const sent = () => office.world(namespace).calls("POST /sales/payments")
  return { payments, navigation, sent }
}

test("a payment stays as it was entered, whatever a notification has led to meanwhile", async () => {
  const { payments, navigation, sent } = await begin("entered", "cash")
  const [invoice] = payments.invoiceArrayById
  const amount = screen.getByLabelText(translate("clientCashPaymentScreen.paymentAmount")!)
  fireEvent.changeText(amount, "1.5")
  fireEvent(amount, "blur")
  fireEvent.changeText(
    screen.getByLabelText(translate("clientCashPaymentScreen.enterReferenceNumber")!),
    "R-7",
  )

  await act(async () => navigation.navigate("workOrder"))
  act(() => {
    payments.setInvoiceCardById(payments.fullInvoiceArray.filter(({ _id }) => _id !== invoice!._id))
    payments.paymentAmount(900, 900)
    payments.forgetPayment()
  })
  await act(async () => navigation.goBack())
  fireEvent.press(screen.getByText(translate("common.submit")!))
  await act(() => until(() => sent().length))
  const { formatted } = invoice!.serial_number
  expect(sent()).toMatchObject([
    { body: { amount: 1500, reference: "R-7", LinkedTxn: { Txn_serial_number: { formatted } } } },
  ])
})

test("the number of a cheque is the one that stands in its field, also while it is being typed", async () => {
  const { payments } = await begin("number", "cheque")
  const number = screen.getByLabelText(translate("clientChequePaymentScreen.chequeNumber")!)
  fireEvent.changeText(number, "12")
  fireEvent(number, "blur")
  fireEvent.changeText(number, "١٢٣")
  expect(payments.chequeNumber).toBe(123)
})

test("an invoice can be paid also where the back office doesn't tell that all of it is left to pay", async () => {
  const { payments } = await begin("untold", "cash")
  const [invoice] = payments.invoiceArrayById
  act(() => payments.setInvoiceCardById([{ ...invoice!, paymentsData: undefined }]))
  expect(payments.invoicePayedAmount).toBe(invoice!.total)
})
