import { act, fireEvent, render, screen, waitFor } from "@testing-library/react-native"
import { Empty, stacked } from "../../../components/navigating/testing"
import { RootStoreProvider } from "../../../models"
import { phoneAtClient } from "../../../models/visit-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { OrderDetails } from "./order-details"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

const Order = () => <OrderDetails isFromWorkRequest={false} isWatched={false} />

test("who looked at something else while the client of an order was coming can ask for him again", async () => {
  const { stores, client } = await phoneAtClient("order-client")
  stores.serviceStore.updateSelectedWorkOrder({
    _id: "order",
    client: { _id: client.client_id, name: "Corner shop" },
  })
  const { navigation, view } = stacked({ order: Order, elsewhere: Empty, addClientScreen: Empty })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  const call = `GET /sales/client/${client.client_id}`
  office.world("order-client").fail({ call, delayMs: 3000 })
  const row = screen.getByText("Corner shop")
  const ask = () => act(async () => fireEvent.press(row))
  await ask()
  await act(async () => navigation.navigate("elsewhere"))
  await act(async () => navigation.goBack())
  await ask()
  await waitFor(() => expect(navigation.getCurrentRoute()?.name).toBe("addClientScreen"), { timeout: 2000 })
  // A second press, while a slow phone is still drawing the form, must not replace its client.
  const form = stores.clientStore.client
  await ask()
  expect(stores.clientStore.client).toBe(form)
})
