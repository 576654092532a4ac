import { act, fireEvent, render, screen } from "@testing-library/react-native"
import { Alert } from "react-native"
import { Empty, stacked } from "../../../components/navigating/testing"
import { openWork } from "../../../helpers/open-work"
import { translate } from "../../../i18n"
import { RootStoreProvider } from "../../../models"
import { phoneAtClient } from "../../../models/visit-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { until } from "../../../utils/testing"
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

test.each([
  { typed: "٢٫٥", total: "١٠", sent: 2.5 },
  { typed: "12", total: "10", sent: 10 },
])(
  "a length ($typed of $total) that was being typed when the application ended is sent",
  async ({ typed, total, sent }) => {
    const namespace = `ended-${sent}`
    jest.spyOn(Alert, "alert").mockImplementation((_title, _message, buttons) => buttons?.at(-1)?.onPress?.())
    const { stores, restart } = await phoneAtClient(namespace)
    await stores.visitStore.startVisit()
    await stores.shelfShareStore.getShelfShares()
    const { _id, name } = stores.shelfShareStore.shelfShares[0]!
    stores.shelfShareStore.updateInputsValue(total, _id, "TOTAL_SHELF_SHARE_LENGTH")
    stores.shelfShareStore.updateInputsValue(typed, _id, "SHELF_SHARE_LENGTH")
    await until(() => JSON.stringify(openWork()).includes(typed))

    const { view, navigation } = stacked({ home: Empty, shelves: ShelfShareScreen })
    render(<RootStoreProvider value={await restart()}>{view}</RootStoreProvider>)
    await act(async () => navigation.navigate("shelves"))
    await screen.findByLabelText(name)
    await act(async () => fireEvent.press(screen.getByText(translate("common.submit")!)))
    const posted = () => office.world(namespace).calls("PATCH /sales/activity-shelfshare")
    await act(() => until(() => posted().length > 0))
    expect(posted()[0]?.body).toMatchObject({ products_available: [{ msl_id: _id, msl_length: sent }] })
  },
)
