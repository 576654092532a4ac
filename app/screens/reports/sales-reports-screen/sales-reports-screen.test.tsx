import { act, fireEvent, render, screen, waitFor } from "@testing-library/react-native"
import { Empty, stacked } from "../../../components/navigating/testing"
import { RootStoreProvider } from "../../../models"
import { phoneAtClient } from "../../../models/visit-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { SalesReportsScreen } from "."

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("whoever prints what his van holds once more, after it was corrected, prints the corrected stock", async () => {
  const { stores } = await phoneAtClient("counted-again")
  const { navigation, view } = stacked({ reports: SalesReportsScreen, printScreen: Empty })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  const printed = async () => {
    fireEvent.press(await screen.findByText("Inventory Report"))
    await waitFor(() => expect(navigation.getCurrentRoute()?.name).toBe("printScreen"))
    return stores.salesStore.productInventories[0]!
  }
  const { variant_id, warehouse_id, qty } = await printed()
  await act(async () => navigation.goBack())
  const { inventory } = office.world("counted-again").tables
  const [row] = inventory.filter(
    (stock) => stock.variant_id === variant_id && stock.warehouse_id === warehouse_id,
  )
  inventory.put({ _id: row!._id, qty: qty + 3 })
  expect((await printed()).qty).toBe(qty + 3)
})
