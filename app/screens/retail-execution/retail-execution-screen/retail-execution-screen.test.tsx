import { act, render } from "@testing-library/react-native"
import { Empty, stacked } from "../../../components/navigating/testing"
import { database } from "../../../database/records"
import { type RootStore, RootStoreProvider } from "../../../models"
import { phoneAtClient } from "../../../models/visit-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { until } from "../../../utils/testing"
import { RetailExecutionScreen } from "."

jest.mock("expo-battery", () => ({ getBatteryLevelAsync: async () => 0.5 }))

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

const screens = (stores: RootStore) => {
  const { navigation, view } = stacked({
    jobs: Empty,
    retailExecutionScreen: RetailExecutionScreen,
    retailExecutionSourcesScreen: Empty,
    retailExecutionGroupsScreen: Empty,
  })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  const route = () => navigation.getCurrentRoute()?.name
  return {
    navigation,
    route,
    async openJob(template_id: string) {
      await act(async () => navigation.navigate("retailExecutionScreen", { job: true, template_id }))
      await act(() => until(() => /Sources|Groups/.test(route() ?? "")))
    },
  }
}

const shelfPhone = async (namespace: string) => {
  const { stores } = await phoneAtClient(namespace)
  const { repData, updateRepData } = stores.representativeStore
  updateRepData({ ...repData, modules: ["Retail Execution"] })
  return stores
}

test("a swipe back from the template of a job leads to the jobs, not to all templates", async () => {
  const stores = await shelfPhone("swipe")
  await stores.visitStore.startVisit("none")
  await stores.retailExecutionStore.syncRetailExecution()
  await stores.retailExecutionStore.getRetailExecutionTemplates()
  const { navigation, openJob, route } = screens(stores)
  await openJob(stores.retailExecutionStore.templates[0]!._id)
  await act(async () => navigation.goBack())
  expect(route()).toBe("jobs")
})

/** Starts a visit while the client's templates are still being fetched, and returns the template of a job. */
const begunInHaste = async (namespace: string) => {
  const stores = await shelfPhone(namespace)
  const { mapStore, retailExecutionStore, visitStore } = stores
  await retailExecutionStore.syncRetailExecution()
  const { client_id, latitude, longitude } = database().list("Client").at(1)!
  mapStore.updateMyLocation({ latitude: latitude ?? 0, longitude: longitude ?? 0 })
  await mapStore._updateSelectedClient(client_id)

  const world = office.world(namespace)
  const [template] = world.tables.storeChecks.slice(0, 1)
  world.tables.storeChecks.put({ ...template, name: "Of this client" } as never)
  world.fail({ call: "GET /sales/storecheck-template", delayMs: 300 })
  await visitStore.startVisit("none")
  return { stores, retailExecutionStore, template_id: template!._id }
}

test("a job that is opened as the visit begins waits for the templates of that client", async () => {
  const { stores, retailExecutionStore, template_id } = await begunInHaste("in haste")
  await screens(stores).openJob(template_id)
  expect(retailExecutionStore.template.name).toBe("Of this client")
})

test("who steps back before the template of a job has come leaves none open", async () => {
  const { stores, retailExecutionStore, template_id } = await begunInHaste("impatient")
  const { navigation } = screens(stores)
  await act(async () => navigation.navigate("retailExecutionScreen", { job: true, template_id }))
  await act(async () => navigation.goBack())
  // Finishes after the request that the screen has made.
  await act(() => retailExecutionStore.getSingleTemplate(template_id))
  await act(async () => {})
  expect(retailExecutionStore.entries).toEqual({})
})
