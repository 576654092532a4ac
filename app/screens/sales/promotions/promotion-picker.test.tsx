import { act, fireEvent, render, screen, waitFor } from "@testing-library/react-native"
import { Empty, stacked } from "../../../components/navigating/testing"
import { database } from "../../../database/records"
import { translate } from "../../../i18n"
import { RootStoreProvider } from "../../../models"
import { seller } from "../../../models/sales-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { PromotionPicker } from "."

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("free items go into the basket for which they were chosen, whoever was sold to meanwhile", async () => {
  const { open, add, salesStore, stores, client, posted } = await seller(office, "free", { pricedBy: "live" })
  await open("salesInvoice")
  await add(0, 2)
  const screens = { home: Empty, picker: PromotionPicker, workOrder: Empty, basket: Empty }
  const { navigation, view } = stacked(screens)
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  const params = { screenColor: "black", promotionId: "", promotionName: "", additional_items: [] }
  await act(async () => navigation.navigate("picker", params))
  await act(async () => navigation.navigate("workOrder"))
  await act(async () => {
    const other = database().list("Client", "client_id != $0", client.client_id).at(0)!
    await stores.mapStore._updateSelectedClient(other.client_id)
    await open("salesOrder")
    salesStore.resetStore()
  })

  await act(async () => navigation.goBack())
  const before = posted("cart")[0]!.times
  fireEvent.press(screen.getByText(translate("common.save")!.toUpperCase()))
  await waitFor(() => expect(navigation.getCurrentRoute()?.name).toBe("basket"))
  const [sent, ...others] = posted("cart")
  expect(others).toEqual([])
  expect(sent).toMatchObject({ body: { client_id: client.client_id, items: [{ qty: 2 }] } })
  expect(sent!.times).toBeGreaterThan(before)
})
