import { NavigationContext } from "@react-navigation/native"
import { act, fireEvent, render, screen, waitFor } from "@testing-library/react-native"
import { applySnapshot } from "mobx-state-tree"
import type { ContextType } from "react"
import { translate } from "../../../../i18n"
import { RootStoreProvider } from "../../../../models"
import { phoneAtClient } from "../../../../models/visit-store/testing"
import { startTestOffice } from "../../../../services/api/testing"
import { ActivitiesTab } from "./activities-tab"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("a visit begins without product lines, and their list doesn't show them as ticked", async () => {
  const { stores } = await phoneAtClient("lines")
  const { settingsStore, visitStore } = stores
  applySnapshot(settingsStore, { visit: { manual_product_line_selection: true } })
  await visitStore.getAndSaveCrossProductLines()
  const navigation = { isFocused: () => true } as unknown as ContextType<typeof NavigationContext>
  render(
    <RootStoreProvider value={stores}>
      <NavigationContext.Provider value={navigation}>
        <ActivitiesTab comment="" reminderNumber={0} />
      </NavigationContext.Provider>
    </RootStoreProvider>,
  )
  const open = () => fireEvent.press(screen.getByText(translate("clientScreen.productLines")))
  const ticked = () => screen.queryAllByRole("checkbox", { checked: true }).length

  open()
  fireEvent.press(screen.getAllByRole("checkbox")[0]!)
  expect(ticked()).toBe(1)
  fireEvent.press(screen.getByText(translate("common.submit").toUpperCase()))
  await waitFor(() => expect(screen.queryAllByRole("checkbox").length).toBe(0))

  await act(() => visitStore.startVisit("none"))
  expect(visitStore.productLines).toEqual([])
  open()
  expect(ticked()).toBe(0)
})
