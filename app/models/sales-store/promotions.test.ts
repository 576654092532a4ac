import Toast from "react-native-toast-message"
import { database } from "../../database/records"
import { startTestOffice } from "../../services/api/testing"
import { seller } from "./testing"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

/** The index of a product with a discount of 10% in the seeded company. */
const chocolate = 6

const stopPromotions = ({ tables }: Awaited<ReturnType<typeof seller>>["world"]) => {
  const [{ _id }] = tables.settings.slice(0, 1) as [{ _id: string }]
  tables.settings.put({ _id, promotions: { promotions_enabled: false } })
}

test("the back office prices each change, and what it refuses isn't changed", async () => {
  const { open, add, salesStore, posted, lines, quantities, world } = await seller(office, "live", {
    pricedBy: "live",
  })
  await open("salesInvoice")
  await add(chocolate, 10)
  expect(lines()).toMatchObject([{ promotions: { lineDeductionRatio: 0.1 }, discount_value: 69 }])
  expect(salesStore.invoice).toMatchObject({ promotions: [{ name: "10% off chocolate" }], processable: true })
  expect(posted("cart")).toMatchObject([{ query: { skip_notes: "true" } }])

  world.fail({ call: "POST /sales/cart", status: 400, message: "The client is blocked" })
  await expect(salesStore.updateBasketQuantity(0, 1)).rejects.toThrow("The client is blocked")
  expect(quantities()).toEqual([10])

  await salesStore.updatePromotionBasket({ skip_promos: true }, false)
  expect(lines()).toMatchObject([{ discount_value: 0, notes: [] }])
  await salesStore.deleteBasketLine(0)
  expect(world.tables.carts.size).toBe(0)
})

test("what was changed without a network is newer than what the back office remembers", async () => {
  const { open, add, stores, quantities, restart, world, salesStore } = await seller(office, "gap", {
    pricedBy: "live",
  })
  const online = () => world.tables.carts.slice().map(({ items }) => (items as { qty: number }[])[0]?.qty)
  await open("salesInvoice")
  await add(chocolate, 2)
  stores.networkInfoStore.updateIsConnected(false)
  await salesStore.updateBasketQuantity(0, 1)
  await salesStore.updateBasketComment("Ring twice")
  expect(online()).toEqual([2])

  const later = await restart()
  await later.open("salesInvoice")
  expect([later.quantities(), online()]).toEqual([[3], [3]])
  expect(later.salesStore.invoice.comment).toBe("Ring twice")

  later.stores.networkInfoStore.updateIsConnected(false)
  await later.salesStore.resetBasket(true)
  expect(online()).toEqual([3])
  const last = await restart()
  await last.open("salesInvoice")
  expect([last.quantities(), online()]).toEqual([[], []])
  expect(quantities()).toEqual([3])
})

test("who calculates on request is priced by the phone until then, and again when that is two hours old", async () => {
  const { open, add, salesStore, posted, lines, restart, world } = await seller(office, "request", {
    pricedBy: "request",
  })
  await open("salesInvoice")
  await add(chocolate, 10)
  expect(posted("cart")).toEqual([])
  expect(salesStore).toMatchObject({ isCartChanged: true, invoice: { pre_discount_amount: 0 } })

  const show = jest.spyOn(Toast, "show")
  world.fail({ call: "POST /sales/cart", status: 400, message: "The client is blocked" })
  await salesStore.calculateCart()
  expect(show).toHaveBeenCalledWith(expect.objectContaining({ text1: "The client is blocked" }))
  expect(salesStore).toMatchObject({ isCartChanged: true, isCalculatingCart: false })

  await salesStore.calculateCart()
  expect(posted("cart")).toMatchObject([{ query: { skip_notes: "false" } }])
  expect(salesStore).toMatchObject({ isCartChanged: false, isCalculatingCart: false })
  expect(lines()).toMatchObject([{ discount_value: 69, notes: [{ promotion_name: "10% off chocolate" }] }])

  // The promotions stay after a restart, and after a reload that doesn't concern the basket.
  await salesStore.setupBasket(true)
  const later = await restart()
  await later.open("salesReturn")
  await later.open("salesInvoice")
  expect(later.lines()).toMatchObject([{ discount_value: 69 }])
  expect(later.salesStore.isCartChanged).toBe(false)

  const pricedAgo = (minutes: number) =>
    database().updateAll("SalesCart", { calculatedAt: Date.now() - minutes * 60_000 })
  pricedAgo(119)
  await later.salesStore.onloadBasketScreen()
  expect(later.salesStore.isCartChanged).toBe(false)
  pricedAgo(120)
  await later.salesStore.onloadBasketScreen()
  expect(later.salesStore.isCartChanged).toBe(true)
})

test.each(["request", "live"] as const)(
  "who has deleted a product finds the promotions at the checkout, priced %s",
  async (pricedBy) => {
    const { open, add, salesStore, lines, world } = await seller(office, `deleted-${pricedBy}`, { pricedBy })
    await open("salesInvoice")
    await add(chocolate, 10)
    await add(0)
    await salesStore.deleteBasketLine(1)
    await salesStore.calculateCart()
    for (const call of ["GET /sales/cart", "POST /sales/cart"]) world.fail({ call, status: 500 })
    await open("salesInvoice")
    expect(salesStore.isCartChanged).toBe(false)
    expect(lines()).toMatchObject([{ discount_value: 69 }])
  },
)

test("what the back office refuses can be calculated again soon: the reason may have gone", async () => {
  const { open, add, salesStore } = await seller(office, "refused", { pricedBy: "request" })
  await open("salesInvoice")
  await add(0, 500)
  await salesStore.calculateCart()
  expect(salesStore.invoice.processable).toBe(false)
  await salesStore.onloadBasketScreen()
  expect(salesStore.isCartChanged).toBe(false)
  database().updateAll("SalesCart", { calculatedAt: Date.now() - 60_000 })
  await salesStore.onloadBasketScreen()
  expect(salesStore.isCartChanged).toBe(true)
})

test("what was granted goes once the company works without promotions, whichever side opens first", async () => {
  const { open, add, salesStore, world, restart } = await seller(office, "over", { pricedBy: "request" })
  await open("salesInvoice")
  await add(chocolate, 10)
  const { total } = salesStore.invoice
  await salesStore.calculateCart()
  await salesStore.updateSalesCart({ deductionRatio: 0.05, deductionFixed: 100 })
  stopPromotions(world)

  const later = await restart()
  await later.open("salesReturn")
  expect(later.salesStore.invoice).toMatchObject({ total, totalDeduction: 0, promotions: [] })
  expect(later.salesStore.invoice.items[0]?.notes).toBeUndefined()
})

test("a free item that was chosen goes in front of what is bought, for as long as there are promotions", async () => {
  const { open, add, salesStore, quantities, world, restart } = await seller(office, "free", {
    pricedBy: "live",
  })
  await open("salesInvoice")
  await add(0, 1, 12)
  const [promotion] = world.tables.promotions.slice(0, 1)
  const { additional_items } = await salesStore.getPromotionProducts(promotion!._id)
  expect(additional_items).toMatchObject([{ qty: 0, limit: 1 }])
  const [item] = additional_items
  await salesStore.assignAdditionalItems([item!, { ...item!, qty: 1 }])
  expect(quantities()).toEqual([1, 1])
  // The box comes with one free piece.
  expect(salesStore.invoice.items[0]).toMatchObject({ line_total: 0, base_unit_qty: 1 })

  stopPromotions(world)
  const later = await restart()
  await later.open("salesInvoice")
  expect(later.quantities()).toEqual([1])
})

test("free goods come out of the van like those that are sold", async () => {
  const { open, add, salesStore, lines, world } = await seller(office, "all free", { pricedBy: "live" })
  await open("salesInvoice")
  await add(0, 23)
  const [promotion] = world.tables.promotions.slice(0, 1)
  const { additional_items } = await salesStore.getPromotionProducts(promotion!._id)
  const give = (qty: number) => salesStore.assignAdditionalItems([{ ...additional_items[0]!, qty }])
  await give(1)
  expect(salesStore.invoice.processable).toBe(true)
  await give(1)
  expect(salesStore.invoice.failure_reasons).toEqual(["Only 24 of Labneh are left in the van"])
  expect(lines().map(({ stocks }) => stocks)).toEqual([-1, -1, -1])
})

test("a basket may come with nothing in place of an empty list", async () => {
  const { open, add, salesStore, quantities, world } = await seller(office, "null", { pricedBy: "live" })
  await open("salesInvoice")
  await add(0, 2)
  const [{ _id }] = world.tables.carts.slice() as [{ _id: string }]
  world.tables.carts.put({ _id, return_items: null, skipped_promotions: null })
  await open("salesInvoice")
  expect([salesStore.mode, quantities()]).toEqual(["normal", [2]])
  expect(salesStore.invoice).toMatchObject({ return_items: [], skipped_promotions: [] })
})

test("the first load after a start has no promotions, without which nobody could put it together offline", async () => {
  const { open, salesStore } = await seller(office, "first load", { pricedBy: "live" })
  // Each start and each new day call this.
  salesStore.updateIsPromotion(true)
  await open("salesTransferLoad")
  expect(salesStore.isPromotion).toBe(false)
  await open("salesInvoice")
  expect(salesStore.isPromotion).toBe(true)
})

test("a stock that comes a second time leaves a calculated basket as it is", async () => {
  const { open, add, salesStore, stores, world } = await seller(office, "twice", { pricedBy: "request" })
  await open("salesInvoice")
  await add(0)
  const { assigned_warehouse } = stores.representativeStore.repData
  const [row] = world.tables.inventory.filter(
    ({ variant_id, warehouse_id }) =>
      warehouse_id === assigned_warehouse && salesStore.isInCart([`${variant_id}`]),
  )
  world.tables.inventory.put({ _id: row!._id, listed_price: 1300 })
  const pull = async () => {
    await salesStore.getAndUpdateAllVurodEziInventory()
    await salesStore.setupBasket(true)
  }
  await pull()
  await salesStore.calculateCart()
  await pull()
  expect(salesStore.isUncalculated).toBe(false)
})
