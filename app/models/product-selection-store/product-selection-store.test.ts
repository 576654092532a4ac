import { startTestOffice } from "../../services/api/testing"
import { phoneAtClient } from "../visit-store/testing"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("what was entered in the item status outlasts the end of the application, until it is sent", async () => {
  const { restart, stores } = await phoneAtClient("item status")
  await stores.visitStore.startVisit()
  const row = { product: "labneh", product_name: "Labneh", status: "other", item_status_type: null } as const
  stores.productSelectionStore.addProduct({ ...row, product_img: null })

  const { productSelectionStore } = await restart()
  expect(productSelectionStore.selectedProducts).toMatchObject([row])
  await productSelectionStore.submitItems({})

  expect((await restart()).productSelectionStore.selectedProducts).toEqual([])
})
