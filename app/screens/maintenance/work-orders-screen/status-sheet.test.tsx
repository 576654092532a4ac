import { act, fireEvent, render, screen } from "@testing-library/react-native"
import { createRef } from "react"
import { RootStoreProvider } from "../../../models"
import { phoneAtClient } from "../../../models/visit-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { until } from "../../../utils/testing"
import { StatusSheet, type StatusSheetHandle } from "./status-sheet"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("a late answer for one order neither marks nor closes what is being chosen for another", async () => {
  const { stores } = await phoneAtClient("status")
  const company = office.world("status")
  const [first, second] = company.tables.workOrders.slice()
  const sheet = createRef<StatusSheetHandle>()
  render(
    <RootStoreProvider value={stores}>
      <StatusSheet ref={sheet} />
    </RootStoreProvider>,
  )
  const show = (_id = "") => act(() => sheet.current?.show({ _id, status: "open" }))
  const radio = (name: string) => screen.queryByRole("radio", { name })

  company.fail({ call: "PUT /sales/workorder/*", delayMs: 200 })
  show(first?._id)
  fireEvent.press(screen.getByRole("radio", { name: "On Hold" }))
  show(second?._id)
  expect(radio("Open")).toBeChecked()
  await act(() => until(() => !stores.serviceStore.isUpdatingWorkOrderStatus))
  await act(() => new Promise((resolve) => setTimeout(resolve, 500)))
  expect(radio("Open")).toBeChecked()
})
