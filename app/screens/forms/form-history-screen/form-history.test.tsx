import { act, fireEvent, render, screen, waitFor } from "@testing-library/react-native"
import { Empty, stacked } from "../../../components/navigating/testing"
import { translate } from "../../../i18n"
import { RootStoreProvider } from "../../../models"
import { phoneAtClient } from "../../../models/visit-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { FormHistoryDetailsScreen } from "."

// Without a height, it would take every page for one whose end is in sight.
jest.mock("@shopify/flash-list", () => ({ FlashList: jest.requireActual("react-native").FlatList }))

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("all forms of a client are found, also on later pages, and none of others", async () => {
  const { stores } = await phoneAtClient("history-search")
  const { formResults } = office.world("history-search").tables
  const user = stores.representativeStore.repData.id
  for (let index = 0; index < 90; index++) {
    const client_name = index % 50 ? `Shop ${index}` : `Bakery Nour ${index}`
    formResults.put({ client_name, time: Date.now() + index, form_id: "form", user, results: {} })
  }
  const { navigation, view } = stacked({ home: Empty, history: FormHistoryDetailsScreen })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  const form = { formHistoyId: "form", formHistoryName: "Form", formHistoryColor: "#123456" }
  await act(async () => navigation.navigate("history", form))
  await waitFor(() => screen.getByText("Shop 89"))
  expect(stores.formStore.nextPageUrl).toBeTruthy()

  const search = screen.getByPlaceholderText(translate("formHistoryScreen.searchByClientName")!)
  await act(async () => fireEvent.changeText(search, "nour"))
  await waitFor(() => screen.getByText("Bakery Nour 0"), { timeout: 4000 })
  screen.getByText("Bakery Nour 50")
  expect(screen.queryByText(/^Shop/)).toBeNull()
})
