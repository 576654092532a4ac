import { act, fireEvent, render, screen } from "@testing-library/react-native"
import { Empty, stacked } from "../../../components/navigating/testing"
import { RootStoreProvider } from "../../../models"
import { phoneAtClient } from "../../../models/visit-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { until } from "../../../utils/testing"
import { WorkRequestDetailsScreen } from "."

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("who waits for a request's order and opens another request meanwhile goes on with that one", async () => {
  const { stores } = await phoneAtClient("requests")
  const { serviceStore } = stores
  const company = office.world("requests")
  const { workRequests } = company.tables
  const [first, second] = workRequests.slice().map(({ _id }) => _id) as [string, string]
  workRequests.put({ _id: first, status: "approved", workorder: undefined })
  for (const _id of [second, first]) {
    await serviceStore.getAndSaveWorkOrderRequest(_id)
    await serviceStore.getWorkRequestById(_id)
  }
  const { navigation, view } = stacked({ list: Empty, request: WorkRequestDetailsScreen, other: Empty })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  await act(async () => navigation.navigate("request"))

  company.fail({ call: "GET /sales/workorder-request", delayMs: 300 })
  fireEvent.press(screen.getByText("View In Work Order"))
  await act(async () => {
    await serviceStore.getWorkRequestById(second)
    navigation.navigate("other")
  })
  const isAnswered = () => company.calls("GET /sales/workorder-request").length > 0
  await act(() => until(isAnswered))
  await act(() => new Promise((resolve) => setTimeout(resolve, 200)))
  expect(serviceStore.selectedWorkRequest._id).toBe(second)
})

test("what a colleague has decided meanwhile stays decided, and leads to the order", async () => {
  const { stores } = await phoneAtClient("colleague")
  const { authStore, serviceStore } = stores
  authStore.updateIsLoginAsAdmin(true)
  const { workRequests } = office.world("colleague").tables
  const [own, other] = workRequests.filter(({ status }) => status === "pending").map(({ _id }) => _id)
  for (const _id of [own, other]) await serviceStore.getAndSaveWorkOrderRequest(_id!)
  workRequests.put({ _id: other, status: "approved" })
  expect(await serviceStore.isUndecided(own!)).toBe(true)

  await serviceStore.getWorkRequestById(other!)
  const { navigation, view } = stacked({ list: Empty, request: WorkRequestDetailsScreen })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  await act(async () => navigation.navigate("request"))
  await act(async () => fireEvent.press(screen.getByText("Reject")))
  await act(() => until(() => screen.queryByText("View In Work Order")))
  await act(() => new Promise((resolve) => setTimeout(resolve, 200)))
  expect(screen.getByRole("button", { name: "View In Work Order" })).toBeEnabled()
})

test("an admin who has rejected a request is back at the list", async () => {
  const { stores } = await phoneAtClient("rejecting")
  const { authStore, serviceStore } = stores
  authStore.updateIsLoginAsAdmin(true)
  const pending = office.world("rejecting").tables.workRequests.filter(({ status }) => status === "pending")
  await serviceStore.getAndSaveWorkOrderRequest(pending[0]!._id)
  await serviceStore.getWorkRequestById(pending[0]!._id)
  const { navigation, view } = stacked({ list: Empty, request: WorkRequestDetailsScreen })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  await act(async () => navigation.navigate("request"))
  await act(async () => fireEvent.press(screen.getByText("Reject")))
  await act(() => until(() => serviceStore.selectedWorkRequest.status === "rejected"))
  await act(() => new Promise((resolve) => setTimeout(resolve, 200)))
  expect(navigation.getCurrentRoute()?.name).toBe("list")
})
