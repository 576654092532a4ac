import { database } from "../../database/records"
import { locale } from "../../platform/locale"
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

test("a product keeps its Arabic name on the screen, and is sent under its own", async () => {
  const { stores } = await phoneAtClient("item status in Arabic")
  const { productSelectionStore: store } = stores
  const names = { name: "Labneh", local_name: "لبنة" }
  database().save("Product", { _id: "labneh", ...names, active: true, createdAt: "1", updatedAt: "1" })
  await store.selectJobProduct("labneh")
  const [row] = store.selectedProducts
  expect([row?.product_name, store.nameOf(row!)]).toEqual(["Labneh", "Labneh"])
  jest.replaceProperty(locale, "isRTL", true)
  expect(store.nameOf(row!)).toBe("لبنة")
})

test("a job's product that nobody has said anything of doesn't go out with the next job", async () => {
  const { stores } = await phoneAtClient("item status of several jobs")
  const { productSelectionStore: store } = stores
  for (const _id of ["labneh", "butter"])
    database().save("Product", { _id, name: _id, active: true, createdAt: "1", updatedAt: "1" })
  const chosen = () => store.selectedProducts.map(({ product }) => product)
  await store.selectJobProduct("labneh")
  await store.selectJobProduct("butter")
  expect(chosen()).toEqual(["butter"])

  store.updateSelectedProduct(0, { ...store.selectedProducts[0]!, feedback: "", note: "Asks for it" })
  await store.selectJobProduct("labneh")
  expect(chosen()).toEqual(["labneh", "butter"])
})
