import { startTestOffice } from "../../services/api/testing"
import { until } from "../../utils/testing"
import { seller } from "../sales-store/testing"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("an order is put together product by product, and waits with a number of its own", async () => {
  const { stores, posted } = await seller(office, "composed-order")
  const { salesOrderStore } = stores
  await salesOrderStore.setupSalesOrder()
  const [first, second] = salesOrderStore.products
  const add = async (product: typeof first, qty: number) => {
    await salesOrderStore.getProductVariants(product!)
    const [line, ...others] = salesOrderStore.proforma!.items
    await salesOrderStore.updateProductsVariants([{ ...line!, qty }, ...others])
    await salesOrderStore.updateSalesOrderCart()
  }
  await add(first, 2)
  const { total } = salesOrderStore
  expect(total).toBeGreaterThan(0)
  await add(second, 3)
  expect(Object.keys(salesOrderStore.salesOrderCart)).toEqual([first!._id, second!._id])

  const [line] = salesOrderStore.salesOrderCart[second!._id]!.variants
  await salesOrderStore.deleteVariant(line!)
  expect(salesOrderStore).toMatchObject({ total })
  expect(Object.keys(salesOrderStore.salesOrderCart)).toEqual([first!._id])

  await salesOrderStore.getCartOrderCount()
  const before = salesOrderStore.ordersCountNumber
  await salesOrderStore.submitProforma()
  await until(() => posted("proforma").length)
  expect(posted("proforma")[0]?.body).toMatchObject({
    total,
    items: [{ qty: 2 }],
    serial_number: { count: before + 1 },
  })
  expect(salesOrderStore).toMatchObject({ ordersCountNumber: before + 1, total: 0, cart: {} })
})

test("an unload whose answer is lost can be sent again, and exists once", async () => {
  const { stores, posted, world } = await seller(office, "composed-unload")
  const { salesTransferUnloadStore: unload } = stores
  await unload.setupSalesUnload()
  await unload.getMainWareHouses()
  unload.updateSelectedWareHouse(unload.mainWareHouses[0]!)
  await unload.getProductVariants(unload.products[0]!)
  const [line] = unload.proforma!.items
  await unload.updateProductsVariants([{ ...line!, qty: 1 }])
  await unload.updateSalesUnloadCart()

  world.fail({ call: "POST /sales/transfer", lose: "answer" })
  await expect(unload.submitProforma()).rejects.toThrow("error while submint the order")
  expect(Object.keys(unload.salesUnloadCart)).toHaveLength(1)
  // The stock can't be fetched after the transfer, which counts as made all the same.
  world.fail({ call: "GET /sales/inventory", status: 500, times: 0 })
  await unload.submitProforma()
  expect(unload.salesUnloadCart).toEqual({})
  const sent = posted("transfer").map(({ body }) => Reflect.get(Object(body), "sync_id"))
  expect(new Set(sent).size).toBe(1)
})
