import { act, render, screen, waitFor } from "@testing-library/react-native"
import { Empty, stacked } from "../../../components/navigating/testing"
import { RootStoreProvider } from "../../../models"
import { phoneAtClient } from "../../../models/visit-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { SalesTransferScreen } from "."

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("who comes back to his transfers sees what has become of them", async () => {
  const { stores } = await phoneAtClient("transfers-again")
  const { transfers } = office.world("transfers-again").tables
  const creator = { _id: stores.representativeStore.repData.id }
  for (const { _id } of transfers.slice(0, 1000)) transfers.remove(_id)
  const { _id } = transfers.put({ creator, status: "pending", time: 1 })
  const { navigation, view } = stacked({ home: Empty, transfers: SalesTransferScreen })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  await act(async () => navigation.navigate("transfers"))
  await waitFor(() => screen.getByText("Pending"))
  await act(async () => navigation.goBack())
  transfers.put({ _id, status: "processed" })
  await act(async () => navigation.navigate("transfers"))
  await waitFor(() => screen.getByText("Completed"))
})
