import { act, fireEvent, render, screen, waitFor } from "@testing-library/react-native"
import { Alert } from "react-native"
import { Empty, stacked } from "../../../components/navigating/testing"
import { translate } from "../../../i18n"
import { RootStoreProvider } from "../../../models"
import { seller } from "../../../models/sales-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { until } from "../../../utils/testing"
import { Basket } from "."

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

/** The basket of an unload with two pieces, just opened. */
const unloading = async (name: string) => {
  const { open, add, stores, posted, world } = await seller(office, name)
  stores.salesTransferStore.updateSelectedWareHouse(world.tables.warehouses.slice(0, 1)[0]!)
  await open("salesTransferUnLoad")
  await add(0, 2)
  const { navigation, view } = stacked({ catalogue: Empty, basket: Basket })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  act(() => navigation.navigate("basket", { screenColor: "red" }))
  const unload = () =>
    act(async () => fireEvent.press(screen.getByText(translate("salesOrderScreen.unload")!)))
  const sent = async () => {
    // The store does its work in order, so this ends after an unload.
    await act(() => stores.salesStore.setupBasket())
    return posted("transfer")
  }
  return { unload, sent, posted }
}

test("no goods are unloaded in another quantity than the one that stands in the field", async () => {
  const { unload, sent, posted } = await unloading("too-many")
  await act(async () => {})
  const quantity = () => screen.getByLabelText(translate("SalesTransferScreen.quantity")!)
  // The representative types 0, or more than the van has, and the keyboard is still open.
  for (const text of ["0", "9999"]) {
    fireEvent.changeText(quantity(), text)
    await unload()
    expect(await sent()).toEqual([])
  }
  await act(async () => fireEvent(quantity(), "blur"))
  expect(quantity().props.value).toBe("2")
  await unload()
  await act(() => until(() => posted("transfer").length))
  expect(posted("transfer")).toMatchObject([{ body: { variants: [{ qty: 2 }] } }])
})

test.each([undefined, "live", "request"] as const)(
  "an invoice takes no more out of the van than it has, where promotions are priced: %s",
  async (pricedBy) => {
    const { open, add, quantities, stores } = await seller(office, `van-${pricedBy}`, { pricedBy })
    await open("salesInvoice")
    await add(0, 22)
    const { navigation, view } = stacked({ catalogue: Empty, basket: Basket })
    render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
    act(() => navigation.navigate("basket", { screenColor: "red" }))
    await act(async () => {})
    const quantity = () => screen.getByLabelText(translate("SalesTransferScreen.quantity")!)
    const type = async (text: string) => {
      fireEvent.changeText(quantity(), text)
      await act(async () => fireEvent(quantity(), "blur"))
    }
    await type("9999")
    await type("23")
    await waitFor(() => expect(quantities()).toEqual([23]))
    for (let press = 0; press < 3; press++) await act(async () => fireEvent.press(screen.getByLabelText("+")))
    // The store does its work in order, so this ends after all changes.
    await act(() => stores.salesStore.setupBasket())
    expect(quantities()).toEqual([24])
  },
)

test("a quantity that was typed after the calculation stays, and no order goes without it", async () => {
  const { open, add, salesStore, quantities, stores, posted } = await seller(office, "typed", {
    pricedBy: "request",
  })
  await open("salesOrder")
  await add(0, 2)
  await salesStore.calculateCart()
  const { navigation, view } = stacked({ catalogue: Empty, basket: Basket })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  act(() => navigation.navigate("basket", { screenColor: "red" }))
  await act(async () => {})
  // The keyboard is still open.
  fireEvent.changeText(screen.getByLabelText(translate("SalesTransferScreen.quantity")!), "20")
  await act(async () => fireEvent.press(screen.getByText(translate("salesOrderScreen.placeOrder")!)))
  await act(() => salesStore.calculateCart())
  expect(quantities()).toEqual([20])
  expect(posted("proforma")).toEqual([])
})

/** The basket of an order with two pieces, just opened. The back office prices each change. */
const ordering = async (name: string) => {
  const phone = await seller(office, name, { pricedBy: "live" })
  await phone.open("salesOrder")
  // The phone has kept the previous test's basket.
  await phone.salesStore.resetBasket()
  await phone.add(0, 2)
  const { navigation, view } = stacked({ catalogue: Empty, basket: Basket })
  render(<RootStoreProvider value={phone.stores}>{view}</RootStoreProvider>)
  act(() => navigation.navigate("basket", { screenColor: "red" }))
  await act(async () => {})
  return { ...phone, navigation }
}

const answering = (answerTx: "common.yes" | "common.no") =>
  jest
    .spyOn(Alert, "alert")
    .mockImplementation((_title, _message, buttons = []) =>
      buttons.find(({ text }) => text === translate(answerTx))?.onPress?.(),
    )

test("minus deletes a line only where that was asked, by what was pressed and typed until then", async () => {
  const { quantities, world } = await ordering("minus")
  const asked = answering("common.no")
  const minus = async (typed?: string, presses = 1) => {
    const quantity = screen.getByLabelText(translate("SalesTransferScreen.quantity")!)
    if (typed) fireEvent.changeText(quantity, typed)
    for (let press = 0; press < presses; press++)
      await act(async () => fireEvent.press(screen.getByLabelText("−")))
  }
  const becomes = (left: number, questions: number) =>
    waitFor(() => expect([quantities(), asked.mock.calls.length]).toEqual([[left], questions]))
  // The second press comes before the back office has priced the first change.
  world.fail({ call: "POST /sales/cart", delayMs: 500 })
  await minus(undefined, 2)
  await becomes(1, 0)
  await minus("12")
  await becomes(11, 0)
  await minus("1")
  await becomes(11, 1)
})

test("who takes two lines away in haste never loses the one behind them", async () => {
  const { add, lines, world } = await ordering("haste")
  for (const product of [1, 2, 3]) await act(() => add(product))
  const left = () => lines().map(({ variant }) => variant.variant_id)
  const [first, , third, fourth] = left()
  const asked = jest.spyOn(Alert, "alert").mockReset()
  const takeAway = (place: number) => act(async () => fireEvent.press(screen.getAllByLabelText("−")[place]!))
  const agree = () =>
    act(async () => {
      const [, , buttons] = asked.mock.lastCall!
      buttons?.find(({ text }) => text === translate("common.yes"))?.onPress?.()
    })
  await takeAway(1)
  world.fail({ call: "POST /sales/cart", delayMs: 300 })
  await agree()
  await takeAway(2)
  await act(() => until(() => left().length < 4))
  await agree()
  await act(() => new Promise((resolve) => setTimeout(resolve, 300)))
  expect(left()).toEqual([first, third, fourth])
})

test("a comment that is being typed stays for who goes back, and goes with a basket that is thrown away", async () => {
  const { navigation, salesStore } = await ordering("comment")
  const type = (text: string) =>
    fireEvent.changeText(screen.getByLabelText(translate("salesOrderCartScreen.addComment")!), text)
  type("Ring twice")
  act(() => navigation.goBack())
  await act(() => salesStore.setupBasket())
  expect(salesStore.invoiceComment).toBe("Ring twice")

  act(() => navigation.navigate("basket", { screenColor: "red" }))
  await act(async () => {})
  type("Ring once")
  answering("common.yes")
  const [bin] = screen.getAllByLabelText(translate("common.delete")!)
  await act(async () => fireEvent.press(bin!))
  await waitFor(() => expect(navigation.getCurrentRoute()?.name).toBe("catalogue"))
  await act(() => salesStore.setupBasket())
  expect([salesStore.invoice.items, salesStore.invoiceComment]).toEqual([[], ""])
})

test("who goes back while his last quantity is being priced places no order", async () => {
  const { navigation, salesStore, quantities, world } = await ordering("gone")
  fireEvent.changeText(screen.getByLabelText(translate("SalesTransferScreen.quantity")!), "20")
  world.fail({ call: "POST /sales/cart", delayMs: 300 })
  await act(async () => fireEvent.press(screen.getByText(translate("salesOrderScreen.placeOrder")!)))
  act(() => navigation.goBack())
  // The store does its work in order, so these end after the new price and the order.
  await act(() => salesStore.setupBasket())
  await act(() => salesStore.setupBasket())
  expect(quantities()).toEqual([20])
})

test("what is typed last before one leaves counts where it was typed, however long the one before is being priced", async () => {
  const { open, add, salesStore, quantities, stores, world } = await seller(office, "sides", {
    pricedBy: "live",
  })
  for (const route of ["salesInvoice", "salesReturn"] as const) {
    await open(route)
    await add(0)
    await add(1)
  }
  const { navigation, view } = stacked({ checkout: Empty, basket: Basket })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  act(() => navigation.navigate("basket", { screenColor: "red" }))
  // The basket is priced once more when it opens.
  await act(() => new Promise((resolve) => setTimeout(resolve, 400)))
  world.fail({ call: "POST /sales/cart", delayMs: 300 })
  const [first, second] = screen.getAllByLabelText(translate("SalesTransferScreen.quantity")!)
  fireEvent.changeText(first!, "3")
  await act(async () => fireEvent(first!, "blur"))
  fireEvent.changeText(second!, "4")
  act(() => navigation.goBack())
  await act(() => open("salesInvoice"))
  await act(() => new Promise((resolve) => setTimeout(resolve, 500)))
  expect(quantities()).toEqual([1, 1])
  expect(salesStore.invoice.return_items.map(({ qty }) => qty)).toEqual([3, 4])
})
