import { act, fireEvent, render, screen } from "@testing-library/react-native"
import { Empty, stacked } from "../../../components/navigating/testing"
import { database } from "../../../database/records"
import { translate } from "../../../i18n"
import { RootStoreProvider } from "../../../models"
import { phoneAtClient } from "../../../models/visit-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { until } from "../../../utils/testing"
import { ProductSelectionScreen } from "."

jest.mock("expo-battery", () => ({ getBatteryLevelAsync: async () => 0.5 }))

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("a job that was just done leads back to the others, and asks for no more products", async () => {
  const { stores } = await phoneAtClient("item status job")
  await stores.visitStore.startVisit()
  const labneh = { _id: "labneh", name: "Labneh", active: true, createdAt: "1", updatedAt: "1" }
  database().save("Product", labneh)
  const { navigation, view } = stacked({ jobs: Empty, productSelectionScreen: ProductSelectionScreen })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  const job = { job: true, job_id: "j1", job_category_id: "c1", product_id: labneh._id }
  await act(async () => navigation.navigate("productSelectionScreen", job))
  await act(() => until(() => stores.productSelectionStore.selectedProducts.length))

  const sent = () => office.world("item status job").calls("POST /sales/activity-item-status")
  await act(async () => {
    fireEvent.press(screen.getByRole("button", { name: translate("common.submit") }))
    await until(() => sent().length)
  })
  await act(() => until(() => navigation.getCurrentRoute()?.name === "jobs"))
})
