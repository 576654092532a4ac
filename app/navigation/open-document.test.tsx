import { CommonActions, NavigationContainer } from "@react-navigation/native"
import { createNativeStackNavigator } from "@react-navigation/native-stack"
import { act, fireEvent, render, screen } from "@testing-library/react-native"
import { type ComponentType, useEffect } from "react"
import Toast from "react-native-toast-message"
import { Empty } from "../components/navigating/testing"
import { changesShown } from "../database/followed"
import { translate } from "../i18n"
import { Environment, RootStoreProvider } from "../models"
import { createRootStore } from "../models/root-store/root-store"
import { phoneAtClient } from "../models/visit-store/testing"
import { navigate, navigationRef } from "../platform/navigate"
import { AssetDetailsScreen } from "../screens/maintenance/asset-details-screens"
import { CreateWorkOrderScreen, CreateWorkRequestScreen } from "../screens/maintenance/creation-forms"
import { WorkOrderDetailsScreen } from "../screens/maintenance/work-order-details-screen"
import { WorkRequestDetailsScreen } from "../screens/maintenance/work-request-details-screen"
import { signedInPhone, startTestOffice } from "../services/api/testing"
import { until } from "../utils/testing"
import { guarded } from "./layouts"
import { openDocument } from "./open-document"
import { goesBack } from "./small-stacks"

const Stack = createNativeStackNavigator()
const screens = ["homeScreen", "basket", "workOrderDetailsScreen"]

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("a work order that comes late after its notification opens for nobody who has gone on to sell, and else as it is now, with its comments", async () => {
  const { api } = await signedInPhone("tapped")
  const stores = createRootStore(new Environment(api))
  render(
    <NavigationContainer ref={navigationRef}>
      <Stack.Navigator>
        {screens.map((name) => (
          <Stack.Screen key={name} name={name} component={Empty} />
        ))}
      </Stack.Navigator>
    </NavigationContainer>,
  )
  const { workOrders } = office.world("tapped").tables
  const [order] = workOrders.slice(0, 1)
  const tap = () => openDocument(stores, { document_type: "workorder", document_id: order?._id })

  const opening = tap()
  act(() => navigate("basket"))
  await act(() => opening)
  expect(stores.serviceStore.selectedWorkOrder._id).toBeUndefined()
  expect(navigationRef.getCurrentRoute()?.name).toBe("basket")

  await stores.serviceStore.getAndSaveWorkOrders()
  workOrders.put({ _id: order!._id, name: "Changed since" })
  await act(tap)
  expect(stores.serviceStore.selectedWorkOrder._id).toBe(order?._id)
  expect(navigationRef.getCurrentRoute()?.name).toBe("workOrderDetailsScreen")
  await until(() => stores.serviceStore.selectedWorkOrder.name === "Changed since")
  await until(() => office.world("tapped").calls("GET /sales/comments-thread").length > 0)
})

const Tabs = () => (
  <Stack.Navigator>
    <Stack.Screen name="workOrdersScreen" component={Empty} />
  </Stack.Navigator>
)
const Application = ({ onStart }: { onStart: () => void }) => {
  useEffect(onStart, [onStart])
  return (
    <NavigationContainer ref={navigationRef}>
      <Stack.Navigator screenLayout={guarded}>
        <Stack.Screen name="serviceScreen" component={Tabs} />
        <Stack.Screen name="workOrderDetailsScreen" component={Empty} />
      </Stack.Navigator>
    </NavigationContainer>
  )
}

test("a notification that starts the application opens its work order while the first screen is still being drawn", async () => {
  const { api } = await signedInPhone("started")
  const stores = createRootStore(new Environment(api))
  const [order] = office.world("started").tables.workOrders.slice(0, 1)
  let opening: Promise<void> | undefined
  const open = () => {
    opening = openDocument(stores, { document_type: "workorder", document_id: order?._id })
  }
  render(<Application onStart={open} />)
  await act(async () => opening)
  expect(navigationRef.getCurrentRoute()?.name).toBe("workOrderDetailsScreen")
})

test("of two notifications that are tapped in haste, the last one opens", async () => {
  const { api } = await signedInPhone("hasty")
  const stores = createRootStore(new Environment(api))
  const orders = office.world("hasty").tables.workOrders.slice(0, 2)
  render(<Application onStart={() => {}} />)
  await act(() =>
    Promise.all(
      orders.map(({ _id }) => openDocument(stores, { document_type: "workorder", document_id: _id })),
    ),
  )
  expect(stores.serviceStore.selectedWorkOrder._id).toBe(orders[1]?._id)
  expect(navigationRef.getCurrentRoute()?.name).toBe("workOrderDetailsScreen")
})

test("a request about a new machine opens before that has come", async () => {
  const { api } = await signedInPhone("new-machine")
  const stores = createRootStore(new Environment(api))
  const { serviceStore } = stores
  const company = office.world("new-machine")
  await serviceStore.getAndSaveAssets()
  const { assets, workRequests } = company.tables
  const { _id } = assets.put({ ...assets.slice()[0], _id: undefined, name: "New oven" })
  const request = workRequests.put({ _id: workRequests.slice()[0]!._id, assets: [_id] })
  company.fail({ call: "GET /sales/asset", delayMs: 1000 })
  await openDocument(stores, { document_type: "workorder-request", document_id: request._id })
  expect(serviceStore.selectedWorkRequest).toMatchObject({ _id: request._id, assets: [] })
  await until(() => serviceStore.selectedWorkRequest.assets?.[0]?.name === "New oven")
})

test("a request that the phone knows opens also without a network, and whoever taps on another one is told", async () => {
  const { api } = await signedInPhone("notified")
  const stores = createRootStore(new Environment(api))
  const company = office.world("notified")
  const [known, unknown] = company.tables.workRequests.slice().map(({ _id }) => _id)
  await stores.serviceStore.getAndSaveWorkOrderRequest(known ?? "")
  const tell = jest.spyOn(Toast, "show")

  company.fail({ call: "*", lose: "request", times: 0 })
  for (const document_id of [known, unknown]) {
    await openDocument(stores, { document_type: "workorder-request", document_id })
    expect(stores.serviceStore.selectedWorkRequest._id).toBe(known)
    expect(tell).toHaveBeenCalledTimes(document_id === known ? 0 : 1)
  }
})

test.each(["workorder", "workorder-request"])(
  "a notification whose %s isn't named by an id leads no signed request elsewhere",
  async (document_type) => {
    const { api } = await signedInPhone("steered")
    const company = office.world("steered")
    company.received = []
    const tell = jest.spyOn(Toast, "show").mockClear()
    const document_id = "../../sales/authenticate?x=1#"
    await openDocument(createRootStore(new Environment(api)), { document_type, document_id })
    expect(company.received).toEqual([])
    expect(tell).toHaveBeenCalledTimes(1)
  },
)

test.each([{}, { document_type: "news", document_id: "12" }])(
  "a notification about no order and no request changes nothing: %j",
  async (data) => {
    const { api } = await signedInPhone("news")
    const tell = jest.spyOn(Toast, "show").mockClear()
    await openDocument(createRootStore(new Environment(api)), data)
    expect(tell).not.toHaveBeenCalled()
  },
)

describe("what somebody is doing over an order or a request outlasts a look at its notification", () => {
  const details: Readonly<Record<string, ComponentType>> = {
    homeScreen: Empty,
    workOrderDetailsScreen: WorkOrderDetailsScreen,
    workRequestDetailsScreen: WorkRequestDetailsScreen,
    assetDetailsScreen: AssetDetailsScreen,
    createWorkOrderScreen: CreateWorkOrderScreen,
    createWorkOrderRequestScreen: CreateWorkRequestScreen,
  }
  const open = (...route: [name: string, params?: object]) =>
    act(async () => navigationRef.dispatch(CommonActions.navigate(...route)))
  const begin = async (namespace: string) => {
    const { stores, client } = await phoneAtClient(namespace)
    const { tables } = office.world(namespace)
    render(
      <RootStoreProvider value={stores}>
        <NavigationContainer ref={navigationRef}>
          <Stack.Navigator UNSTABLE_router={goesBack}>
            {Object.entries(details).map(([name, component]) => (
              <Stack.Screen key={name} name={name} component={component} />
            ))}
          </Stack.Navigator>
        </NavigationContainer>
      </RootStoreProvider>,
    )
    const tap = (document_type: string, document_id?: string) =>
      act(() => openDocument(stores, { document_type, document_id }))
    const openMachine = async () => {
      const { _id } = tables.assets.slice()[0]!
      stores.serviceStore.addOrUpdateSelectedWorkOrder({ assetId: _id })
      await act(async () => stores.serviceStore.getAssetById(_id))
      await open("assetDetailsScreen")
      return _id
    }
    return { stores, client, tables, tap, openMachine }
  }
  const orderName = "workOrders.workOrderNamePlaceholder"
  const requestName = "workRequests.workRequestNamePlaceholder"

  test.each([
    {
      title: "a new order for its machine",
      type: "workorder",
      form: "createWorkOrderScreen",
      name: orderName,
    },
    {
      title: "its approval",
      type: "workorder-request",
      form: "createWorkOrderRequestScreen",
      name: requestName,
    },
  ] as const)("$title", async ({ type, form, name }) => {
    const { stores, tables, tap, openMachine } = await begin(form)
    stores.authStore.updateIsLoginAsAdmin(true)
    await stores.serviceStore.getAndSaveAssets()
    const [{ _id }] = (type === "workorder" ? tables.workOrders : tables.workRequests).slice() as [
      { _id: string },
    ]
    await tap(type, _id)
    if (type === "workorder") await openMachine()
    await open(form)
    const field = () => screen.getByPlaceholderText(translate(name)!)
    fireEvent.changeText(field(), "The seal")
    await tap(type, _id)
    expect(navigationRef.getCurrentRoute()?.name).not.toBe(form)
    await act(async () => fireEvent.press(screen.getByRole("button", { name: "Back" })))
    expect(navigationRef.getCurrentRoute()?.name).toBe(form)
    expect(field().props.value).toBe("The seal")
  })

  test("the client and the machine for whom something is sold there", async () => {
    const { stores, client, tables, tap, openMachine } = await begin("sold")
    const { mapStore, serviceStore, visitStore } = stores
    const other = tables.clients.slice().find(({ _id }) => _id !== client.client_id)!._id
    const { _id } = tables.workOrders.put({ _id: tables.workOrders.slice()[0]!._id, client: other })
    await serviceStore.getAndSaveAssets()
    await visitStore.startVisit("none")
    const isSelected = (id: string) => act(() => until(() => mapStore.selectedClient?.client_id === id))
    await tap("workorder", _id)
    const assetId = await openMachine()
    await isSelected(other)
    await tap("workorder", _id)
    await act(async () => navigationRef.goBack())
    await act(async () => changesShown())
    expect(serviceStore.selectedWorkOrder).toMatchObject({ _id, assetId })
    expect(mapStore.selectedClient?.client_id).toBe(other)
    for (let steps = 0; steps < 2; steps++) await act(async () => navigationRef.goBack())
    await isSelected(client.client_id)
  })
})
