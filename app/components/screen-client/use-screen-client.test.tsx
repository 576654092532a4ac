/*
 * Checks which client is selected, and which screen is open, as work orders of various clients are
 * opened over other screens and closed again. Each test takes stores from `phoneAtClient`, renders
 * a small stack of screens with them, puts a work order into the service store and then moves with
 * `navigate` and `goBack`. The selected client lives in `mapStore`, which the screens share, so
 * each screen has to select its own again when it shows.
 */
import { act, render } from "@testing-library/react-native"
import { useEffect } from "react"
import { database } from "../../database/records"
import { RootStoreProvider, useStores } from "../../models"
import { phoneAtClient } from "../../models/visit-store/testing"
import { goesBack } from "../../navigation/small-stacks"
import { AddReminderScreen } from "../../screens/activities/add-reminder-screen"
import { ClientScreen } from "../../screens/clients/client-screen"
import { useClientOfOrder } from "../../screens/maintenance/work-order-details-screen/use-client-of-order"
import { startTestOffice } from "../../services/api/testing"
import { sleep } from "../../utils/device"
import { until } from "../../utils/testing"
import { Empty, stacked } from "../navigating/testing"
import { useScreenClient } from "."

/**
 * One office serves all tests of the file. Each run calls `phoneAtClient` with a name that no
 * other run uses.
 */
let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

const Payment = () => {
  useScreenClient()
  return null
}
const WorkOrder = () => {
  const { serviceStore } = useStores()
  // Resets the service store when the work order is closed, not when another screen covers it.
  useEffect(() => () => serviceStore.resetStore(), [serviceStore])
  useClientOfOrder()
  return null
}

/**
 * The keys are the route names for `navigate`. `payment` and `order` draw nothing and only run the
 * hooks under test, while the client and reminder screens are the app's own.
 */
const screens = {
  home: Empty,
  clientScreen: ClientScreen,
  payment: Payment,
  addReminderScreen: AddReminderScreen,
  note: Empty,
  order: WorkOrder,
}

test.each(["clientScreen", "payment", "addReminderScreen"])(
  "what is open stays about its client when a notification leads to another one's work order: %s",
  async (route) => {
    const { stores, client } = await phoneAtClient(route)
    const { mapStore, serviceStore } = stores
    // The test data needs a second client; without one, the next use of `other` would throw.
    const other = database().list("Client", "client_id != $0", client.client_id).at(0)!
    const { navigation, view } = stacked(screens, goesBack)
    render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
    // Waits, because the selection may change only some time after the navigation.
    const isSelected = ({ client_id }: typeof client) =>
      act(() => until(() => mapStore.selectedClient?.client_id === client_id))

    await act(async () => navigation.navigate("clientScreen"))
    // The client's page lies beneath the other two routes. For `clientScreen` itself it is already
    // open.
    if (route !== "clientScreen") await act(async () => navigation.navigate(route))
    // Set before the navigation, which passes nothing but the route's name.
    serviceStore.updateSelectedWorkOrder({ _id: "order", client: { _id: other.client_id } })
    await act(async () => navigation.navigate("order"))
    await isSelected(other)
    expect(navigation.getCurrentRoute()?.name).toBe("order")

    // A screen that is opened from the work order is about the other client: the one beneath isn't used
    // again.
    await act(async () => navigation.navigate(route))
    await isSelected(other)
    // For `payment` the stack now ends in payment, order, payment. Had `navigate` gone back to the
    // lower one, this step couldn't lead to the order.
    await act(async () => navigation.goBack())
    expect(navigation.getCurrentRoute()?.name).toBe("order")
    await act(async () => navigation.goBack())
    await isSelected(client)
    expect(navigation.getCurrentRoute()?.name).toBe(route)
  },
)

test("what is done for another client than the visited one stays his when a notification leads to a work order of his", async () => {
  const { stores, client } = await phoneAtClient("elsewhere")
  const { mapStore, serviceStore, visitStore } = stores
  await visitStore.startVisit("none")
  const { client_id } = database().list("Client", "client_id != $0", client.client_id).at(0)!
  // Selected only after the visit has started, so that the visited client and the selected one
  // differ.
  await mapStore._updateSelectedClient(client_id)
  const { navigation, view } = stacked(screens, goesBack)
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  await act(async () => navigation.navigate("payment"))
  serviceStore.updateSelectedWorkOrder({ _id: "order", client: { _id: client_id } })
  await act(async () => navigation.navigate("order"))
  await act(async () => navigation.goBack())
  // A pause instead of `until`, which would be content with the right client at once and miss a
  // change that comes late.
  await act(() => sleep(0))
  expect([navigation.getCurrentRoute()?.name, mapStore.selectedClient?.client_id]).toEqual([
    "payment",
    client_id,
  ])
})

test("a work order goes on with its own client after the visited client's basket was open over it", async () => {
  const { stores, client } = await phoneAtClient("back-to-cart")
  const { mapStore, serviceStore } = stores
  const { client_id } = database().list("Client", "client_id != $0", client.client_id).at(0)!
  const { navigation, view } = stacked(screens, goesBack)
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  serviceStore.updateSelectedWorkOrder({ _id: "order", client: { _id: client_id } })
  await act(async () => navigation.navigate("order"))
  // Must come before `payment` opens, because `useScreenClient` remembers the client that is
  // selected at its first render.
  await act(() => mapStore._updateSelectedClient(client.client_id))
  await act(async () => navigation.navigate("payment"))
  await act(async () => navigation.goBack())
  await until(() => mapStore.selectedClient?.client_id === client_id)
})

test("a work order whose client isn't on the phone leads back to what was open over the client's page", async () => {
  const { stores } = await phoneAtClient("unknown")
  const { mapStore, serviceStore } = stores
  const { navigation, view } = stacked(screens, goesBack)
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  for (const name of ["clientScreen", "note"]) await act(async () => navigation.navigate(name))
  // No client has this id, so the order has nobody to select and the selection becomes empty.
  serviceStore.updateSelectedWorkOrder({ _id: "order", client: { _id: "nobody" } })
  await act(async () => navigation.navigate("order"))
  await act(() => until(() => !mapStore.selectedClient))
  await act(async () => navigation.goBack())
  // The note lay directly beneath the order. Going back too far would end at `clientScreen`.
  expect(navigation.getCurrentRoute()?.name).toBe("note")
})
