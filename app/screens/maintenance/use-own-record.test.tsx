import { act, fireEvent, render, screen } from "@testing-library/react-native"
import { Empty, stacked } from "../../components/navigating/testing"
import { useScreenClient } from "../../components/screen-client"
import { database } from "../../database/records"
import { translate } from "../../i18n"
import { RootStoreProvider } from "../../models"
import { phoneAtClient } from "../../models/visit-store/testing"
import { goesBack } from "../../navigation/small-stacks"
import { startTestOffice } from "../../services/api/testing"
import { sleep } from "../../utils/device"
import { until } from "../../utils/testing"
import { AssetDetailsScreen } from "./asset-details-screens"
import { openOrder, useOwnRecord } from "./use-own-record"
import { WorkOrderDetailsScreen } from "./work-order-details-screen"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

const Order = () => {
  useOwnRecord(openOrder)
  return null
}
const Basket = () => {
  useScreenClient()
  return null
}

test("what is typed over a work order stays when a notification leads to another one, and is about its own again", async () => {
  const { stores } = await phoneAtClient("own-record")
  const { serviceStore } = stores
  const { navigation, view } = stacked({ list: Empty, order: Order, form: Empty }, goesBack)
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  const open = (_id: string) =>
    act(async () => {
      serviceStore.updateSelectedWorkOrder({ _id })
      navigation.navigate("order")
    })
  const names = () => navigation.getRootState()?.routes.map(({ name }) => name)

  await open("first")
  await act(async () => navigation.navigate("form"))
  await open("second")
  expect(names()).toEqual(["list", "order", "form", "order"])
  await open("third")
  expect(names()).toEqual(["list", "order", "form", "order"])

  await act(async () => navigation.goBack())
  expect([names()?.at(-1), serviceStore.selectedWorkOrder._id]).toEqual(["form", "first"])
  await act(async () => navigation.goBack())
  await act(async () => navigation.goBack())
  expect(serviceStore.selectedWorkOrder).toEqual({})
})

test("the machine that one has looked at is there again after a notification has led to another one", async () => {
  const { stores } = await phoneAtClient("machines")
  const { serviceStore } = stores
  const screens = { list: Empty, order: Order, machine: AssetDetailsScreen }
  const { navigation, view } = stacked(screens, goesBack)
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  for (const _id of ["oven", "cooler"]) {
    await act(async () => {
      serviceStore.updateSelectedWorkOrder({ _id: `order of the ${_id}` })
      navigation.navigate("order")
    })
    await act(async () => {
      serviceStore.updateSelectedAsset({ _id })
      navigation.navigate("machine")
    })
  }
  await act(async () => navigation.goBack())
  expect(serviceStore.selectedWorkOrder._id).toBe("order of the cooler")
  await act(async () => navigation.goBack())
  expect(navigation.getCurrentRoute()?.name).toBe("machine")
  expect(serviceStore.selectedAsset._id).toBe("oven")
})

test("a manager who looks at an order from a notification comes back to the form that he was filling", async () => {
  const { stores } = await phoneAtClient("manager")
  stores.authStore.updateIsLoginAsAdmin(true)
  const screens = {
    list: Empty,
    createWorkOrderRequestScreen: Empty,
    order: WorkOrderDetailsScreen,
  }
  const { navigation, view } = stacked(screens, goesBack)
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  await act(async () => navigation.navigate("createWorkOrderRequestScreen"))
  await act(async () => navigation.navigate("order"))
  await act(async () => fireEvent.press(screen.getByRole("button", { name: "Back" })))
  expect(navigation.getCurrentRoute()?.name).toBe("createWorkOrderRequestScreen")
})

test("a comment that is half written is still there after a look at another order", async () => {
  const { stores } = await phoneAtClient("half-written")
  const { navigation, view } = stacked({ list: Empty, order: WorkOrderDetailsScreen }, goesBack)
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  const open = async (_id: string) => {
    await act(async () => {
      stores.serviceStore.updateSelectedWorkOrder({ _id })
      navigation.navigate("order")
    })
    await act(async () => fireEvent.press(screen.getByRole("tab", { name: "COMMENTS" })))
    return screen.getByLabelText(translate("comments.writeComment"))
  }
  fireEvent.changeText(await open("first"), "The seal")
  expect((await open("second")).props.value).toBe("")
  expect((await open("first")).props.value).toBe("The seal")
})

test("a machine that is opened from a notification's work order belongs to that one, also where another order of it lies beneath", async () => {
  const { stores } = await phoneAtClient("same-machine")
  const { serviceStore } = stores
  const screens = { list: Empty, order: Order, machine: AssetDetailsScreen }
  const { navigation, view } = stacked(screens, goesBack)
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  for (const _id of ["repair", "inspection"]) {
    await act(async () => {
      serviceStore.updateSelectedWorkOrder({ _id })
      navigation.navigate("order")
    })
    await act(async () => {
      serviceStore.updateSelectedAsset({ _id: "oven" })
      navigation.navigate("machine")
    })
    expect(serviceStore.selectedWorkOrder._id).toBe(_id)
  }
})

test("the visited client's basket over another one's work order stays his after a look at a notification", async () => {
  const { stores, client } = await phoneAtClient("basket-over-order")
  const { mapStore, serviceStore } = stores
  const { client_id } = database().list("Client", "client_id != $0", client.client_id).at(0)!
  const screens = { list: Empty, order: WorkOrderDetailsScreen, basket: Basket }
  const { navigation, view } = stacked(screens, goesBack)
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  const open = (_id: string, of: string) =>
    act(async () => {
      serviceStore.updateSelectedWorkOrder({ _id, client: { _id: of } })
      navigation.navigate("order")
    })
  const goBack = async () => {
    await act(async () => navigation.goBack())
    await act(() => sleep(50))
    return [navigation.getCurrentRoute()?.name, mapStore.selectedClient?.client_id]
  }
  await open("first", client_id)
  await act(() => mapStore._updateSelectedClient(client.client_id))
  await act(async () => navigation.navigate("basket"))
  await open("second", client.client_id)
  expect(await goBack()).toEqual(["basket", client.client_id])
  expect(await goBack()).toEqual(["order", client_id])
})

test("an order's client who is still being fetched doesn't take the place of him whose basket was opened meanwhile", async () => {
  const { stores, client } = await phoneAtClient("late-client")
  const { mapStore, serviceStore } = stores
  const { client_id } = database().list("Client", "client_id != $0", client.client_id).at(0)!
  database().write(() => database().deleteAll("Client", "client_id == $0", client_id))
  office.world("late-client").fail({ call: `GET /sales/client/${client_id}`, delayMs: 200, times: 0 })
  const { navigation, view } = stacked(
    { list: Empty, order: WorkOrderDetailsScreen, basket: Basket },
    goesBack,
  )
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  await act(async () => {
    serviceStore.updateSelectedWorkOrder({ _id: "order", client: { _id: client_id } })
    navigation.navigate("order")
  })
  await act(() => mapStore._updateSelectedClient(client.client_id))
  await act(async () => navigation.navigate("basket"))
  await act(() => until(() => database().get("Client", client_id)))
  await act(() => database().flushed())
  await act(() => sleep(50))
  expect(mapStore.selectedClient?.client_id).toBe(client.client_id)
  await act(async () => navigation.goBack())
  await act(() => until(() => mapStore.selectedClient?.client_id === client_id))
})
