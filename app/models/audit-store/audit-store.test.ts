/*
 * Runs audits, item-status checks and product searches against a test office that keeps the
 * requests it gets. A test starts a visit on a phone of its own, enters something through a store,
 * submits it, and looks at what reached the office or stayed in the local database. Requests may
 * arrive after a submission has returned, so the tests wait with until before they read them. The
 * office is shared by the whole file, and the namespace picks the world whose calls are checked.
 */
import { getBatteryLevelAsync } from "expo-battery"
import { database } from "../../database/records"
import { VisitHelper } from "../../helpers/visit-helper"
import { startTestOffice } from "../../services/api/testing"
import { until } from "../../utils/testing"
import { beginJob } from "../job-store/by-job"
import { phoneAtClient } from "../visit-store/testing"

// A fixed level of 0.5 takes the place of the phone's battery; one test below swaps a single
// answer to act in the middle of a submission.
jest.mock("expo-battery", () => ({ getBatteryLevelAsync: jest.fn(async () => 0.5) }))

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

/**
 * Starts a visit and leaves two products that differ: labneh has a category and a number, butter
 * only a barcode. Each use needs its own namespace, or the calls of two tests would mix.
 */
const phoneInVisit = async (namespace: string) => {
  const { stores } = await phoneAtClient(namespace)
  await stores.visitStore.startVisit()
  const times = { createdAt: "", updatedAt: "" }
  const category = { _id: "dairy", name: "Dairy", type: "", ...times }
  const db = database()
  // Removes the products that are there already, so that searches find just the two below.
  db.deleteAll("Product")
  db.save("Product", { _id: "labneh", name: "Labneh", sku: "LAB-1", active: true, category, ...times })
  db.save("Product", { _id: "butter", name: "Butter", barcode: "59", active: true, ...times })
  return { stores, world: office.world(namespace) }
}

test("an audit is counted product by product, goes once, and takes along just what it sent", async () => {
  const { stores, world } = await phoneInVisit("audit")
  const { auditStore } = stores
  await auditStore.getAuditForProduct("labneh")
  // Two blank cards: one gets the real count, the other tries out what is refused.
  auditStore.pushManipulatedAudit()
  auditStore.pushManipulatedAudit()
  const [card, empty] = auditStore.manipulatedAudits
  // A card that has a note but no number is refused.
  auditStore.updateInventoryCard("Broken seal", "note", empty!._id)
  expect(await auditStore.submitInventories()).toBe(false)
  auditStore.updateInventoryCard("", "note", empty!._id)
  auditStore.updateInventoryCard("5 boxes", "shelf_qun", empty!._id)
  expect(auditStore.areNumbersReadable).toBe(false)
  // A number that was erased counts as never typed.
  auditStore.updateInventoryCard("", "shelf_qun", empty!._id)
  expect(auditStore.areNumbersReadable).toBe(true)
  // Arabic digits, and an Arabic comma as the decimal sign, are read too: these go out as 12 and
  // 7.25.
  auditStore.updateInventoryCard("١٢", "shelf_qun", card!._id)
  auditStore.updateInventoryCard("7،25", "shelf_price", card!._id)
  auditStore.updateInventoryCard("2026-03-01", "exp_date", card!._id)
  expect(await auditStore.submitInventories()).toBe(true)
  // Two cards are open, but the blank one isn't stored, so the total is 1.
  expect(auditStore.inventories).toMatchObject([{ _id: "labneh", totalInv: 1 }])
  expect(await auditStore.isThereOpenAudit()).toBe(true)

  // This product isn't in the catalogue any more.
  await auditStore.getAuditForProduct("gone")
  auditStore.pushManipulatedAudit()
  auditStore.updateInventoryCard("3", "store_qun", auditStore.manipulatedAudits[0]!._id)
  await auditStore.submitInventories()

  // A count that the representative deletes again.
  await auditStore.getAuditForProduct("butter")
  auditStore.pushManipulatedAudit()
  const [mistaken] = auditStore.manipulatedAudits
  auditStore.updateInventoryCard("3", "store_qun", mistaken!._id)
  await auditStore.submitInventories()
  // With no card left but a count of butter stored, submitting deletes that count and answers
  // true; with none stored it would answer false.
  auditStore.deleteInventoryCard(mistaken!._id)
  expect(await auditStore.submitInventories()).toBe(true)

  await auditStore.submitAudit({})
  expect(await auditStore.isThereOpenAudit()).toBe(false)
  await until(() => world.calls("POST /sales/activity-audit").length)
  // Butter is absent, as its count was deleted. A number that was never typed goes as -1 and a
  // date that was never set as 0, while a set date is a string of milliseconds.
  expect(world.calls("POST /sales/activity-audit")[0]?.body).toMatchObject({
    visit_id: stores.visitStore.currentVisitData.visitId,
    audits: [
      {
        product_id: "labneh",
        product_category: "Dairy",
        product_sku: "LAB-1",
        inventories: [
          {
            shelf_qun: 12,
            shelf_price: 7.25,
            store_qun: -1,
            exp_date: String(new Date(2026, 2, 1).getTime()),
            note: "",
            photo: "",
          },
        ],
      },
      { product_id: "gone", product_name: "", inventories: [{ store_qun: 3, exp_date: 0 }] },
    ],
  })
})

test("what was counted at one client never reaches the next", async () => {
  const { stores } = await phoneInVisit("audit-left")
  const { auditStore, visitStore } = stores
  await auditStore.getAuditForProduct("butter")
  auditStore.pushManipulatedAudit()
  auditStore.updateInventoryCard("5", "shelf_qun", auditStore.manipulatedAudits[0]!._id)
  await auditStore.submitInventories()
  // The visit ends by itself, without a question to the representative.
  await visitStore.endVisit((await visitStore.generateEndVisitData("0", true))!)
  // The stored cards went with the visit, but manipulatedAudits still holds the one for butter,
  // which is why the next submission answers true.
  expect(await auditStore.isThereOpenAudit()).toBe(false)
  // The cards are still open on the screen.
  expect(await auditStore.submitInventories()).toBe(true)
  await stores.mapStore._updateSelectedClient(database().list("Client").at(0)!.client_id)
  await visitStore.startVisit("none")
  expect(visitStore.currentVisitData).toHaveProperty("visitId")
  // The list may still show the counts of the ended visit: they can't be submitted.
  await expect(auditStore.submitAudit({})).rejects.toThrow()
})

test("what was counted arrives, also when the visit ends by itself while the phone is still asked for its battery", async () => {
  const { stores } = await phoneInVisit("audit-ending")
  const { auditStore, visitStore } = stores
  await auditStore.getAuditForProduct("butter")
  auditStore.pushManipulatedAudit()
  auditStore.updateInventoryCard("5", "shelf_qun", auditStore.manipulatedAudits[0]!._id)
  await auditStore.submitInventories()
  // Without a connection the audit stays in the UnSynced table, where its payload can be read.
  await stores.networkInfoStore.setIsConnected(false)
  // Ends the visit at the moment the battery is asked, which comes after submitAudit has read the
  // cards. If it read them later, nothing would be left to send.
  jest.mocked(getBatteryLevelAsync).mockImplementationOnce(async () => {
    await visitStore.forgetVisit()
    return 0.5
  })
  await auditStore.submitAudit({ job: true, job_id: "count", job_category_id: "shelf" })
  const [audit] = database().list("UnSynced", 'type == "audit"')
  expect(JSON.parse(audit!.payload).audits).toMatchObject([{ product_id: "butter" }])
})

type Stores = Awaited<ReturnType<typeof phoneInVisit>>["stores"]
/**
 * What differs between the two kinds of entry about a product: the type of the job, the end of the
 * request path, how a product is entered, how everything is sent, and the part of the body that
 * names the product.
 */
const productKinds = [
  {
    type: 4,
    path: "activity-audit",
    async enter({ auditStore }: Stores, product: string) {
      await auditStore.getAuditForProduct(product)
      auditStore.pushManipulatedAudit()
      auditStore.updateInventoryCard("5", "shelf_qun", auditStore.manipulatedAudits[0]!._id)
      await auditStore.submitInventories()
    },
    send: ({ auditStore }: Stores, job: object) => auditStore.submitAudit(job),
    sent: (product_id: string) => ({ audits: [{ product_id }] }),
  },
  {
    type: 10,
    path: "activity-item-status",
    async enter({ productSelectionStore: store }: Stores, product: string) {
      await store.selectJobProduct(product)
      store.updateSelectedProduct(0, { ...store.selectedProducts[0]!, feedback: "Likes it" })
    },
    send: ({ productSelectionStore }: Stores, job: object) => productSelectionStore.submitItems(job),
    sent: (product: string) => ({ items: [{ product }] }),
  },
]
test.each(
  productKinds.flatMap((kind) => [
    { ...kind, from: "the next one", isFromMenu: false },
    { ...kind, from: "what was entered from the menu, which is no job's", isFromMenu: true },
  ]),
)(
  "what was entered for a job goes as that job, also when it is sent with $from: $path",
  async ({ isFromMenu, ...kind }) => {
    const { stores, world } = await phoneInVisit(`${kind.path} ${isFromMenu}`)
    const { jobStore, visitStore } = stores
    database().save("Product", { _id: "milk", name: "Milk", active: true, createdAt: "", updatedAt: "" })
    const toDo = { type: kind.type, description: "", is_required: true, done: false }
    const jobs = ["labneh", "butter", "milk"].map((product_id) => ({
      _id: `${product_id} job`,
      product_id,
      ...toDo,
    }))
    const category = { _id: "shelf", name: "Shelf", jobs }
    await new VisitHelper().replaceJobs(visitStore.currentVisitData.visitId!, [category])
    // Each opened job writes its parameters over the last ones. Without the menu these end as
    // butter's, and a submission with them still has to send labneh under its own job.
    const opened = {}
    for (const job of isFromMenu ? jobs : jobs.slice(0, 2)) {
      await jobStore.openJob(category, job, (_route, params) => Object.assign(opened, params))
      // Opened only, with no entry and no beginJob, so this job must not end as done.
      if (job.product_id === "milk") continue
      await kind.enter(stores, job.product_id)
      await beginJob({ job_id: job._id })
    }
    // The job about milk was opened, but nothing was entered for it.
    if (isFromMenu) await kind.enter(stores, "milk")
    await kind.send(stores, isFromMenu ? {} : opened)
    const bodies = () => world.calls(`POST /sales/${kind.path}`).map(({ body }) => Object(body))
    // One request for each of the two jobs, and a third for milk when it was entered from the
    // menu.
    await until(() => bodies().length === (isFromMenu ? 3 : 2))
    for (const product of ["labneh", "butter"])
      expect(bodies().find(({ job_id }) => job_id === `${product} job`)).toMatchObject(kind.sent(product))
    // Milk entered from the menu belongs to no job, so it doesn't finish the job about the same
    // product.
    expect(visitStore.currentVisitData.visitJobsCategories).toMatchObject([
      { jobs: [{ done: true }, { done: true }, { done: false }] },
    ])
  },
)

test("products are found by name, number or barcode, and the last search shows", async () => {
  const { stores } = await phoneInVisit("audit-search")
  const { auditStore } = stores
  const names = () => auditStore.products.map(({ name }) => name)
  // Matches the number LAB-1, whatever the case of the letters.
  await auditStore.searchProducts("lab-")
  expect(names()).toEqual(["Labneh"])
  // Both searches run at once. The first would show Labneh, but the list takes only the answer to
  // the later question, whichever arrives first.
  await Promise.all([auditStore.searchProducts("labneh"), auditStore.searchProducts("59")])
  expect(names()).toEqual(["Butter"])
  // Butter has no category, so it drops out.
  await auditStore.getProductsByCategoryId("dairy")
  expect(names()).toEqual(["Labneh"])
})

test("the item-status check goes once, and the visit can end", async () => {
  const { stores, world } = await phoneInVisit("item-status")
  const { mapStore, productSelectionStore, visitStore } = stores
  await productSelectionStore.getItemStatusTypes()
  await productSelectionStore.getAndSaveItemStatusTypes()
  expect(productSelectionStore.itemStatusTypes.length).toBeGreaterThan(0)
  // A type that the back office no longer sends is deleted by the next pull.
  database().save("ItemStatusType", { _id: "old", name: "Old", createdAt: "", updatedAt: "" })
  await productSelectionStore.getAndSaveItemStatusTypes()
  expect(database().get("ItemStatusType", "old")).toBeUndefined()

  await productSelectionStore.selectJobProduct("labneh")
  const [row] = productSelectionStore.selectedProducts
  productSelectionStore.updateSelectedProduct(0, { ...row!, status: "current_user", feedback: "12" })
  // Opening the job again keeps the answers.
  await productSelectionStore.selectJobProduct("labneh")
  // The empty object stands for no job. Submitting empties the rows and marks the visit, so the
  // check can't go out twice from the same rows.
  await productSelectionStore.submitItems({})
  expect(productSelectionStore.selectedProducts).toEqual([])
  expect(visitStore.currentVisitData.is_item_selection_submitted).toBe(true)
  await until(() => world.calls("POST /sales/activity-item-status").length)
  const { latitude, longitude } = mapStore.myLocation
  expect(world.calls("POST /sales/activity-item-status")[0]?.body).toMatchObject({
    geoPoint: { type: "Point", coordinates: [latitude, longitude] },
    items: [{ product: "labneh", status: "current_user", feedback: "12" }],
  })
})
