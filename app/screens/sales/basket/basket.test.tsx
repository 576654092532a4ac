import { act, fireEvent, render, screen } from "@testing-library/react-native"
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

test("no goods are unloaded in another quantity than the one that stands in the field", async () => {
  const { open, add, stores, posted, world } = await seller(office, "too-many")
  stores.salesTransferStore.updateSelectedWareHouse(world.tables.warehouses.slice(0, 1)[0]!)
  await open("salesTransferUnLoad")
  await add(0, 2)
  const { navigation, view } = stacked({ catalogue: Empty, basket: Basket })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  await act(async () => navigation.navigate("basket", { screenColor: "red" }))

  const quantity = () => screen.getByLabelText(translate("SalesTransferScreen.quantity")!)
  const unload = () =>
    act(async () => fireEvent.press(screen.getByText(translate("salesOrderScreen.unload")!)))
  // The van has less, and the keyboard is still open.
  fireEvent.changeText(quantity(), "9999")
  await unload()
  // In its turn, this comes after an unload.
  await act(() => stores.salesStore.setupBasket())
  expect(posted("transfer")).toEqual([])
  await act(async () => fireEvent(quantity(), "blur"))
  expect(quantity().props.value).toBe("2")
  await unload()
  await act(() => until(() => posted("transfer").length))
  expect(posted("transfer")).toMatchObject([{ body: { variants: [{ qty: 2 }] } }])
})
