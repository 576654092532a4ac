import { act, renderHook } from "@testing-library/react-native"
import type { ReactNode } from "react"
import { RootStoreProvider } from "../../../models"
import { phoneAtClient } from "../../../models/visit-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { until } from "../../../utils/testing"
import { useVisitControl } from "./use-visit-control"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("the order on which a visit was started is in progress before anything else can be said of it, whichever is open by then", async () => {
  const { stores } = await phoneAtClient("order")
  const wrapper = ({ children }: { children: ReactNode }) => (
    <RootStoreProvider value={stores}>{children}</RootStoreProvider>
  )
  const changed = jest.fn()
  office.world("order").fail({ call: "POST /sales/visit", delayMs: 300 })
  stores.serviceStore.updateSelectedWorkOrder({ _id: "first" })
  const { result } = renderHook(() => useVisitControl(changed), { wrapper })
  await act(async () => {
    const starting = result.current._handleOnStartVisit()
    stores.serviceStore.updateSelectedWorkOrder({ _id: "second" })
    await until(() => stores.visitStore.currentVisitData.visitTime)
    expect(changed.mock.calls).toEqual([["inprogress", { _id: "first" }]])
    await starting
  })
  expect(changed).toHaveBeenCalledTimes(1)
})
