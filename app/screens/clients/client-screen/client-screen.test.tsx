import { act, fireEvent, render, screen, waitFor } from "@testing-library/react-native"
import { Empty, stacked } from "../../../components/navigating/testing"
import { translate } from "../../../i18n"
import { RootStoreProvider, useStores } from "../../../models"
import { phoneAtClient } from "../../../models/visit-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { ClientScreen } from "."

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

const names: string[] = []
const Form = () => {
  names.push(useStores().clientStore.client.name)
  return null
}

test("a client's form opens with what is known of him, also for who looked at something else and asked again", async () => {
  const { stores, client } = await phoneAtClient("asked-again")
  const { clientStore, representativeStore } = stores
  const { repData, updateRepData } = representativeStore
  updateRepData({ ...repData, permissions: { ...repData.permissions, repCanEditClient: true } })
  const { navigation, view } = stacked({ client: ClientScreen, elsewhere: Empty, addClientScreen: Form })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  const edit = async () => {
    const before = clientStore.client
    fireEvent.press(screen.getByRole("button", { name: translate("clientScreen.clientOptions") }))
    fireEvent.press(await screen.findByText(translate("clientDetails.editClient")!))
    await waitFor(() => expect(clientStore.client).not.toBe(before))
  }
  const call = `GET /sales/client/${client.client_id}`
  for (const delayMs of [1000, 1200]) office.world("asked-again").fail({ call, delayMs })
  await edit()
  await act(async () => navigation.navigate("elsewhere"))
  await act(async () => navigation.goBack())
  await edit()
  await waitFor(() => expect(names).not.toEqual([]), { timeout: 4000 })
  expect(names[0]).toBe(client.name)
})
