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

test("what is printed is what the van holds by then, be it corrected after the menu opened or after the first print", async () => {
  const { stores } = await phoneAtClient("counted-again")
  const { navigation, view } = stacked({ reports: SalesReportsScreen, printScreen: Empty })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  const known = () => stores.salesStore.productInventories[0]
  await waitFor(() => expect(known()).toBeDefined())
  const { inventory } = office.world("counted-again").tables
  const { variant_id, warehouse_id } = known()!
  const [row] = inventory.filter(
    (stock) => stock.variant_id === variant_id && stock.warehouse_id === warehouse_id,
  )
  for (const qty of [41, 43]) {
    inventory.put({ _id: row!._id, qty })
    fireEvent.press(await screen.findByText("Inventory Report"))
    await waitFor(() => expect(navigation.getCurrentRoute()?.name).toBe("printScreen"))
    expect(known()?.qty).toBe(qty)
    await act(async () => navigation.goBack())
  }
})
