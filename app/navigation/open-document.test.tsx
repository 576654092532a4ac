import { NavigationContainer } from "@react-navigation/native"
import { createNativeStackNavigator } from "@react-navigation/native-stack"
import { act, render } from "@testing-library/react-native"
import { useEffect } from "react"
import Toast from "react-native-toast-message"
import { Empty } from "../components/navigating/testing"
import { Environment } from "../models"
import { createRootStore } from "../models/root-store/root-store"
import { until } from "../models/visit-store/testing"
import { navigate, navigationRef } from "../platform/navigate"
import { signedInPhone, startTestOffice } from "../services/api/testing"
import { guarded } from "./layouts"
import { openDocument } from "./open-document"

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
