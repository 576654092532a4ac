import { act, renderHook } from "@testing-library/react-native"
import type { ReactNode } from "react"
import { RootStoreProvider } from "../../../models"
import { phoneAtClient } from "../../../models/visit-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { useVisitControl } from "./use-visit-control"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("the order on which a visit was started is in progress, whichever is open by then", async () => {
  const { stores } = await phoneAtClient("order")
  const wrapper = ({ children }: { children: ReactNode }) => (
    <RootStoreProvider value={stores}>{children}</RootStoreProvider>
  )
  const changed = jest.fn()
  stores.serviceStore.updateSelectedWorkOrder({ _id: "first" })
  const { result } = renderHook(() => useVisitControl(changed), { wrapper })
  await act(async () => {
    const starting = result.current._handleOnStartVisit()
    stores.serviceStore.updateSelectedWorkOrder({ _id: "second" })
    await starting
  })
  expect(changed.mock.calls).toEqual([["inprogress", { _id: "first" }]])
})
