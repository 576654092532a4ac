import { act, render, screen } from "@testing-library/react-native"
import { Empty, stacked } from "../../../components/navigating/testing"
import { RootStoreProvider } from "../../../models"
import { phoneAtClient, until } from "../../../models/visit-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { ShelfShareScreen } from "../shelf-share-screen"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("what was measured is there when Android has taken the window away, and gone for who has left", async () => {
  const { client, stores } = await phoneAtClient("window")
  await stores.visitStore.startVisit()
  const { shelfShareStore } = stores
  const open = async () => {
    const { view, navigation } = stacked({ home: Empty, shelves: ShelfShareScreen })
    const window = render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
    await act(async () => navigation.navigate("shelves"))
    await act(() => until(() => shelfShareStore.shelfShares.length > 0 && !shelfShareStore.isLoading))
    return { window, navigation }
  }
  const length = () => shelfShareStore.shelfShares[0]?.shelf_share_length
  const { window } = await open()
  act(() =>
    shelfShareStore.updateInputsValue("2.5", shelfShareStore.shelfShares[0]!._id, "SHELF_SHARE_LENGTH"),
  )
  window.unmount()
  const { navigation } = await open()
  expect(length()).toBe("2.5")

  await act(async () => navigation.goBack())
  await act(async () => navigation.navigate("shelves"))
  await act(() => until(() => length() !== undefined))
  expect(length()).toBe("")

  act(() =>
    shelfShareStore.updateInputsValue("2.5", shelfShareStore.shelfShares[0]!._id, "SHELF_SHARE_LENGTH"),
  )
  screen.unmount()
  await stores.visitStore.endVisit((await stores.visitStore.generateEndVisitData())!)
  await stores.mapStore._updateSelectedClient(client.client_id)
  await stores.visitStore.startVisit()
  await open()
  expect(length()).toBe("")
})
