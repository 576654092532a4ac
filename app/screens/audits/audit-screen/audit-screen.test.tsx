import { act, fireEvent, render, screen } from "@testing-library/react-native"
import { Empty, stacked } from "../../../components/navigating/testing"
import { database } from "../../../database/records"
import { translate } from "../../../i18n"
import { RootStoreProvider } from "../../../models"
import { phoneAtClient } from "../../../models/visit-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { until } from "../../../utils/testing"
import { AuditScreen } from "."

jest.mock("expo-battery", () => ({ getBatteryLevelAsync: async () => 0.5 }))

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("whoever closes the search sees all products of the chosen category again, not only what he had found", async () => {
  const { stores } = await phoneAtClient("closed search")
  await stores.visitStore.startVisit()
  for (const name of ["Labneh", "Butter"])
    database().save("Product", { _id: name, name, active: true, createdAt: "1", updatedAt: "1" })
  const { navigation, view } = stacked({ client: Empty, auditScreen: AuditScreen })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  await act(async () => navigation.navigate("auditScreen"))
  const products = () => stores.auditStore.products.map(({ _id }) => _id)
  await act(() => until(() => products().length === 2))

  fireEvent.press(screen.getByRole("button", { name: translate("common.search") }))
  fireEvent.changeText(screen.getByPlaceholderText(translate("auditScreen.search")), "lab")
  await act(() => until(() => products().length === 1))
  fireEvent.press(screen.getByRole("button", { name: translate("products.title") }))
  await act(() => until(() => products().length === 2))
})
