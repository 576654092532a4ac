import { act, fireEvent, render, screen, waitFor } from "@testing-library/react-native"
import { SheetManager } from "../../../components/bottom-sheet"
import { translate } from "../../../i18n"
import { RootStoreProvider } from "../../../models"
import { seller } from "../../../models/sales-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { ProductList } from "./product-list"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("the next product stays open when the last one has its price at last", async () => {
  const { open, lines, salesStore, stores, world } = await seller(office, "next", { pricedBy: "live" })
  await salesStore.getProductsByKey()
  await open("salesOrder")
  const [section] = salesStore.products
  const list = (
    <ProductList productList={[section!]} question="" color="red" onPressSubCategories={jest.fn()} />
  )
  render(<RootStoreProvider value={stores}>{list}</RootStoreProvider>)
  const addition = () => screen.queryByText(translate("salesOrderScreen.addToBasket")!, { exact: false })
  const openProduct = async (index: number) => {
    fireEvent.press(screen.getByLabelText(section!.data[index]!.name))
    await waitFor(() => expect(addition()).toBeOnTheScreen())
  }

  world.fail({ call: "POST /sales/cart", delayMs: 3000 })
  await openProduct(0)
  fireEvent.press(addition()!)
  await waitFor(() => expect(world.faults).toEqual([]))
  act(() => void SheetManager.hide("productActionSheet"))
  await waitFor(() => expect(addition()).toBeNull())
  await openProduct(1)
  await waitFor(() => expect(lines()).toHaveLength(1), { timeout: 4000 })
  // A sheet that is closing takes no touches.
  await act(() => new Promise((resolve) => setTimeout(resolve, 100)))
  fireEvent.press(addition()!)
  await waitFor(() => expect(lines()).toHaveLength(2))
  await waitFor(() => expect(addition()).toBeNull())
})
