import { startTestOffice } from "../../services/api/testing"
import { phoneAtClient } from "../visit-store/testing"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

/** A representative with 25 transfers or orders. */
const phoneWith = async (table: "transfers" | "orders", namespace: string) => {
  const { stores } = await phoneAtClient(namespace)
  const world = office.world(namespace)
  const creator = { _id: stores.representativeStore.repData.id }
  const rows = world.tables[table]
  for (const { _id } of rows.slice(0, 1000)) rows.remove(_id)
  const add = (time: number) => rows.put({ _id: `n${time}`, sync_id: `n${time}`, creator, time })
  for (let time = 1; time <= 25; time++) add(time)
  return { stores, world, add }
}

test("the van's transfers come page by page, each once, whatever happens meanwhile", async () => {
  const { stores, world, add } = await phoneWith("transfers", "transfers")
  const { salesTransferStore } = stores
  const times = () => salesTransferStore.transfers.map(({ time }) => time)

  await salesTransferStore.getTransfers()
  expect([times().length, salesTransferStore.totalTransfers]).toEqual([10, 25])
  // A new transfer moves the others towards the next page. The first request for that page fails.
  add(26)
  world.fail({ call: "GET /sales/transfer", status: 500 })
  await salesTransferStore.getTransfers()
  expect(times()).toHaveLength(10)
  await Promise.all([salesTransferStore.getTransfers(), salesTransferStore.getTransfers()])
  await salesTransferStore.getTransfers()
  expect(times()).toEqual(Array.from({ length: 25 }, (_, index) => 25 - index))

  // A warehouse approves a transfer while the application is in the background.
  world.tables.transfers.put({ _id: salesTransferStore.transfers[0]!._id, status: "approved" })
  const { _id } = add(27)
  await salesTransferStore.renewTransfers()
  expect(times().slice(0, 3)).toEqual([27, 26, 25])
  expect(times()).toHaveLength(27)
  expect(salesTransferStore.transfers[2]?.status).toBe("approved")
  world.tables.transfers.remove(_id)

  // A late page of the old list doesn't get into the new one.
  world.fail({ call: "GET /sales/transfer", delayMs: 100 })
  const late = salesTransferStore.getTransfers()
  salesTransferStore.onRefreshHandle()
  expect(times()).toEqual([])
  await Promise.all([late, salesTransferStore.getTransfers()])
  expect(times().slice(0, 2)).toEqual([26, 25])
  expect(times()).toHaveLength(10)
})

test("the sales orders end with the last page, and a page that fails can be asked for again", async () => {
  const { stores, world } = await phoneWith("orders", "orders")
  const { salesOrderStore } = stores
  const open = (page: number) => {
    salesOrderStore.updatePageNumber(page)
    return salesOrderStore.getPorformalist()
  }
  await open(1)
  expect(salesOrderStore).toMatchObject({ totalPages: 3, totalResults: 25, noMoreData: false })
  world.fail({ call: "GET /sales/proforma", lose: "answer" })
  await open(2)
  expect(salesOrderStore.hasError).toBe(true)
  await open(2)
  await open(3)
  expect(new Set(salesOrderStore.proformaList.map(({ sync_id }) => sync_id)).size).toBe(25)
  await open(4)
  expect(salesOrderStore).toMatchObject({ noMoreData: true, status: "done" })
  expect(world.calls("GET /sales/proforma")).toHaveLength(4)
})
