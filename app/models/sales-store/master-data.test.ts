import { waitFor } from "@testing-library/react-native"
import { database } from "../../database/records"
import { SalesInventorysHelper } from "../../helpers/sales-inventorys-helper"
import { SerialActivityHelper } from "../../helpers/serial-activity-helper"
import { UserHelper } from "../../helpers/user-helper"
import { signedInPhone, startTestOffice } from "../../services/api/testing"
import { formatRequestToRealm, QueueStorage } from "../../services/offline/queue-storage"
import { Environment } from "../environment"
import { createRootStore } from "../root-store/root-store"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

/** The phone of a representative who sells, before the first pull of sales data. */
const phone = async (namespace: string) => {
  const { api, userId } = await signedInPhone(namespace)
  const stores = createRootStore(new Environment(api))
  await new UserHelper().addOrUpdateUserData({ modules: ["Basic", "Sales", "Pre Sales"] })
  await stores.representativeStore.getCurrentData()
  return { ...stores, api, userId, company: office.world(namespace) }
}

const count = (...[schema, query]: [Parameters<ReturnType<typeof database>["list"]>[0], string?]) =>
  database().list(schema, query).length

/** Puts an invoice for pieces of a variant into the queue. */
const queueInvoice = async (sync_id: string, variant_id: string, sold: number, returned = 0) => {
  const { assigned_warehouse: origin_warehouse } = await new UserHelper().getUser()
  const lines = (base_unit_qty: number) => [{ variant: { variant_id }, base_unit_qty }]
  const body = { sync_id, origin_warehouse, items: lines(sold), return_items: lines(returned) }
  await new QueueStorage().addUnsyncedRequest(formatRequestToRealm(body, "fullinvoices", "fullinvoices"))
}

test("the first pull brings all that is sold, the next asks only for what changed", async () => {
  const { company, salesStore, authStore } = await phone("first")
  await salesStore.syncSales("login")
  expect(authStore.progressCount).toBe("20/20")
  const tables = ["Product", "ProductVariant", "MslSale", "PricesListItem", "SalesInventory"] as const
  expect(tables.map((name) => count(name))).toEqual([28, 42, 29, 210, 42])
  // The main warehouses and the van.
  expect(count("WareHouse")).toBe(3)

  company.received.length = 0
  const { products } = company.tables
  const [product] = products.slice(0, 1)
  products.put({ _id: product!._id, name: "Labneh, creamy" })
  await salesStore.syncSales()
  const lists = company.received.filter(({ query }) => "from_updatedAt" in query)
  expect(lists.map(({ path }) => path.replace("/sales/", ""))).toEqual(
    ["product", "msl-products", "measureunits", "tax", "pricelists", "pricelistsitems"].concat([
      "inventory",
      "warehouse",
    ]),
  )
  for (const { query } of lists) {
    expect(Number(query.from_updatedAt)).toBeGreaterThan(Date.now() - 180_000)
    expect(query).toMatchObject({ exact_time: "true" })
  }
  expect(database().get("Product", product!._id)).toMatchObject({
    name: "Labneh, creamy",
    assigned_media: [{ name: "Labneh.pdf" }, { name: "Labneh on the shelf" }],
  })
})

test("a full sync that breaks off leaves what the phone had; a complete one takes away what is no more", async () => {
  const { company, salesStore } = await phone("full")
  await salesStore.syncSales("login")
  const { tables } = company
  const [product] = tables.products.slice(3, 4)
  tables.products.put({ _id: product!._id, active: false })
  for (const name of ["taxes", "priceListItems", "inventory"] as const) {
    const [gone] = tables[name].filter(
      (row) => name !== "inventory" || row.rep === tables.reps.slice(0, 1)[0]!._id,
    )
    tables[name].remove(gone!._id)
  }

  company.fail({ call: "GET /sales/tax", times: 0, status: 500 })
  await expect(salesStore.syncSales("login")).rejects.toThrow("error in response salesTaxes")
  expect([count("SalesTax"), count("PricesListItem"), count("SalesInventory")]).toEqual([4, 210, 42])

  company.forgive()
  await salesStore.syncSales("login")
  expect([count("SalesTax"), count("PricesListItem"), count("SalesInventory")]).toEqual([3, 209, 41])
  expect([count("Product"), count("Product", "active == true")]).toEqual([28, 27])
})

describe("the numbers of documents", () => {
  test("only rise, whatever the back office answers while documents wait", async () => {
    const { salesStore } = await phone("numbers")
    await expect(SerialActivityHelper.increaseCount("invoice")).rejects.toThrow("not on this phone yet")
    await salesStore.syncSales("login")
    const { invoice, payment } = await SerialActivityHelper.get()
    expect(invoice).toBeGreaterThan(0)

    await SerialActivityHelper.increaseCount("invoice")
    await salesStore.syncSales("login")
    expect(await SerialActivityHelper.get()).toMatchObject({ invoice: invoice! + 1, payment })
  })

  test("begin with 1 for somebody new, of whose documents the back office tells nothing", async () => {
    const { company, salesStore } = await phone("newcomer")
    company.fail({ call: "GET /sales/latest-serial", status: 200, data: { invoice: null } })
    await salesStore.syncSales("login")
    for (const kind of ["invoice", "payment"] as const) await SerialActivityHelper.increaseCount(kind)
    expect(await SerialActivityHelper.get()).toMatchObject({ invoice: 1, payment: 1 })
  })

  test("outlive a sign-out that leaves documents behind, for their owner alone", async () => {
    const { userId } = await phone("sign-out")
    await SerialActivityHelper.update({ invoice: 41 })
    await queueInvoice("lost", "v", 1)
    await new UserHelper().deleteAllSchemas()

    await new UserHelper().addOrUpdateUserData({ user_id: "somebody else" })
    expect(await SerialActivityHelper.get()).toMatchObject({ invoice: null, frm_count: 0 })
    await SerialActivityHelper.update({ invoice: 7 })
    await new UserHelper().deleteAllSchemas()

    await new UserHelper().addOrUpdateUserData({ user_id: userId })
    await SerialActivityHelper.update({ invoice: 40 })
    expect(await SerialActivityHelper.get()).toMatchObject({ invoice: 41 })
    await new UserHelper().deleteAllSchemas()
    expect(count("SerialActivity")).toBe(0)
  })
})

describe("the stock of the van", () => {
  const stockOf = (variantId: string) => database().get("SalesInventory", variantId)?.qty

  test("lacks what was sold and isn't told yet, however often it is pulled", async () => {
    const { company, salesStore, userId } = await phone("stock")
    await salesStore.syncSales("login")
    const { variant_id, qty } = database().list("SalesInventory", "qty > 20").at(0)!
    await queueInvoice("waits", variant_id, 12, 2)
    for (const kind of ["login", "none", "login"] as const) {
      await salesStore.syncSales(kind)
      expect(stockOf(variant_id)).toBe(qty! - 10)
    }

    // The back office has the invoice, but its answer was lost: its goods are subtracted twice for now.
    const { inventory } = company.tables
    const [row] = inventory.filter((row) => row.variant_id === variant_id && row.rep === userId)
    inventory.put({ _id: row!._id, qty: qty! - 10 })
    await salesStore.syncSales()
    database().deleteAll("UnSynced")
    await salesStore.syncSales()
    expect(stockOf(variant_id)).toBe(qty! - 10)
  })

  test("moves with each line; what the van doesn't list keeps no other from being counted", async () => {
    const { salesStore } = await phone("lines")
    await salesStore.syncSales("login")
    const [one, other] = database().list("SalesInventory").slice(0, 2)
    const line = (variant_id: string, base_unit_qty: number) => ({ variant: { variant_id }, base_unit_qty })
    const lines = [line(one!._id, 30), null, line("unknown", 1), line(other!._id, 2)]
    const stock = new SalesInventorysHelper()
    await stock.decrementInventoryQuantity(lines)
    expect([stockOf(one!._id), stockOf(other!._id)]).toEqual([one!.qty! - 30, other!.qty! - 2])
    await stock.incrementInventoryQuantity(lines)
    expect([stockOf(one!._id), stockOf(other!._id)]).toEqual([one!.qty, other!.qty])
  })

  test("holds parts of a kilo, also as the back office tells them", async () => {
    const { company, salesStore, userId } = await phone("weights")
    const { inventory } = company.tables
    const [row] = inventory.filter(({ rep }) => rep === userId)
    inventory.put({ _id: row!._id, qty: 4.5 })
    await salesStore.syncSales("login")
    const sold = { variant: { variant_id: String(row!.variant_id) }, base_unit_qty: 0.333 }
    await new SalesInventorysHelper().decrementInventoryQuantity([sold, sold])
    expect(stockOf(sold.variant.variant_id)).toBe(3.834)
  })

  test("is another one with another van, and none without", async () => {
    const { company, notificationsStore, representativeStore, salesStore, userId } = await phone("van")
    await salesStore.syncSales("login")
    const vans = company.tables.warehouses.filter(({ type }) => type === "van")
    const drive = async (van: unknown) => {
      company.tables.reps.put({ _id: userId, assigned_warehouse: van })
      await representativeStore.getCurrentData()
      await notificationsStore.backgroundTasksHandler("update-rep")
      return new Set(
        database()
          .list("SalesInventory")
          .map(({ warehouse_id }) => warehouse_id),
      )
    }
    expect(await drive(vans[1]!._id)).toEqual(new Set([vans[1]!._id]))
    expect(await drive("")).toEqual(new Set())

    // The van changes while the stock of the old one is on its way.
    await drive(vans[0]!._id)
    company.fail({ call: "GET /sales/inventory", delayMs: 300 })
    const late = notificationsStore.backgroundTasksHandler("update-inventory")
    await waitFor(() => expect(company.faults).toEqual([]))
    company.tables.reps.put({ _id: userId, assigned_warehouse: vans[1]!._id })
    await representativeStore.getCurrentData()
    await late
    expect(await drive(vans[1]!._id)).toEqual(new Set([vans[1]!._id]))
  })

  test("is that of the van of now, also when one that was never pulled is replaced meanwhile", async () => {
    const { company, representativeStore, salesStore, userId } = await phone("replaced")
    const van = company.tables.warehouses.filter(({ type }) => type === "van")[1]!._id
    company.fail({ call: "GET /sales/inventory", delayMs: 300 })
    const late = salesStore.getAndUpdateAllVurodEziInventory()
    await waitFor(() => expect(company.faults).toEqual([]))
    company.tables.reps.put({ _id: userId, assigned_warehouse: van })
    await representativeStore.getCurrentData()
    await late
    await salesStore.getAndUpdateAllVurodEziInventory()
    const vans = database()
      .list("SalesInventory")
      .map(({ warehouse_id }) => warehouse_id)
    expect(new Set(vans)).toEqual(new Set([van]))
  })
})

test("a load that the warehouse has approved since can be sold, also where no command tells of it", async () => {
  const { company, salesStore } = await phone("approved")
  await salesStore.syncSales("login")
  const { _id, variant_id, warehouse_id, qty } = database().list("SalesInventory").at(0)!
  const [row] = company.tables.inventory.filter(
    (stock) => stock.variant_id === variant_id && stock.warehouse_id === warehouse_id,
  )
  company.tables.inventory.put({ _id: row!._id, qty: (qty ?? 0) + 12 })
  await salesStore.renewStock()
  expect(database().get("SalesInventory", _id)?.qty).toBe((qty ?? 0) + 12)
})

test("a phone that was signed in before it could sell pulls its sales data at a start, once", async () => {
  const { company, salesStore } = await phone("before")
  await salesStore.pullLacking()
  expect([count("Product"), count("SalesInventory")]).toEqual([28, 42])
  company.received.length = 0
  await salesStore.pullLacking()
  expect(company.received).toEqual([])
})

test("who doesn't sell pulls no more than the products that he audits and the numbers of his forms", async () => {
  const { authStore, company, salesStore, representativeStore } = await phone("others")
  representativeStore.updateRepData({ ...representativeStore.repData, modules: ["Basic"] })
  company.received.length = 0
  await salesStore.syncSales("login")
  await salesStore.getAndUpdateAllSalesTaxes()
  expect(company.received.map(({ path }) => path)).toEqual(["/sales/product", "/sales/latest-serial"])
  expect(database().list("Product").length).toBeGreaterThan(0)
  expect(authStore.progressCount).toBe("20/20")
})
