import { act, render } from "@testing-library/react-native"
import { Empty, stacked } from "../../../components/navigating/testing"
import { RootStoreProvider } from "../../../models"
import { phoneAtClient, until } from "../../../models/visit-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { RetailExecutionScreen } from "."

jest.mock("expo-battery", () => ({ getBatteryLevelAsync: async () => 0.5 }))

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("a swipe back from the template of a job leads to the jobs, not to all templates", async () => {
  const { stores } = await phoneAtClient("swipe")
  const { repData, updateRepData } = stores.representativeStore
  updateRepData({ ...repData, modules: ["Retail Execution"] })
  await stores.visitStore.startVisit("none")
  await stores.retailExecutionStore.syncRetailExecution()
  await stores.retailExecutionStore.getRetailExecutionTemplates()
  const { navigation, view } = stacked({
    jobs: Empty,
    retailExecutionScreen: RetailExecutionScreen,
    retailExecutionSourcesScreen: Empty,
    retailExecutionGroupsScreen: Empty,
  })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  const template_id = stores.retailExecutionStore.templates[0]?._id
  await act(async () => navigation.navigate("retailExecutionScreen", { job: true, template_id }))
  const route = () => navigation.getCurrentRoute()?.name
  await act(() => until(() => /Sources|Groups/.test(route() ?? "")))
  await act(async () => navigation.goBack())
  expect(route()).toBe("jobs")
})
