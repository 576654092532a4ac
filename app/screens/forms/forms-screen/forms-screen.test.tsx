import { render, screen } from "@testing-library/react-native"
import { stacked } from "../../../components/navigating/testing"
import { translate } from "../../../i18n"
import { RootStoreProvider } from "../../../models"
import { phoneAtClient } from "../../../models/visit-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { RetailExecutionScreen } from "../../retail-execution/retail-execution-screen"
import { FormsScreen } from "."

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test.each([
  { what: "forms", shown: FormsScreen },
  { what: "templates", shown: RetailExecutionScreen },
])("$what that the back office didn't tell aren't said to be none", async ({ what, shown }) => {
  const { stores } = await phoneAtClient(`untold-${what}`)
  office.world(`untold-${what}`).fail({ call: "GET *", status: 500, times: 0 })
  const { repData, updateRepData } = stores.representativeStore
  updateRepData({ ...repData, modules: ["Retail Execution"] })
  await stores.retailExecutionStore.syncRetailExecution().catch(() => {})
  render(<RootStoreProvider value={stores}>{stacked({ shown }).view}</RootStoreProvider>)
  expect(await screen.findByText(translate("netInfo.poorConnection")!)).toBeTruthy()
})
