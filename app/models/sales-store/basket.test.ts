import { startTestOffice } from "../../services/api/testing"
import { seller } from "./testing"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("a basket has the client's prices, tells what the van has left, and is there after a restart", async () => {
  const { open, add, salesStore, lines, restart } = await seller(office, "basket")
  await open("salesInvoice")
  await add(0, 1, 12)
  await add(0, 2)
  expect(lines()).toMatchObject([
    { qty: 1, price: 1150, backupPrice: 1250, stocks: 10, line_total: 16008 },
    { qty: 2, price: 1150, stocks: 10, line_total: 2668 },
  ])
  // The document has the prices of this product, not those of the whole list.
  expect(salesStore.invoice).toMatchObject({ total: 18676, priceLists: { length: 3 } })

  // The return at the same client is the same document.
  const later = await restart()
  await later.open("salesReturn")
  expect(later.salesStore.invoice.items).toEqual(lines())
  await later.open("salesOrder")
  expect(later.lines()).toEqual([])
})
