import type { Received, Tables } from "../../../../back-office/world"
import { DB } from "../../../database"
import type { Api } from ".."
import { requestLine, signedInPhone, startTestOffice } from "../testing"

// Retries follow at once in this test.
jest.mock("../../../utils/device", () => ({
  ...jest.requireActual("../../../utils/device"),
  sleep: async () => {},
}))

let office: Awaited<ReturnType<typeof startTestOffice>>
let phone: Awaited<ReturnType<typeof signedInPhone>>
beforeAll(async () => {
  office = await startTestOffice()
  phone = await signedInPhone("features")
})
afterAll(() => office.close())

/** A seeded record, to ask for by its id. */
const seeded = (table: keyof Tables) => office.world("features").tables[table].slice(0, 1)[0]!._id

const write = { sync_id: "s1", time: 1_700_000_000_000 }
/** A write that the queue would keep also carries the journey route. */
const kept = { ...write, route: null }
const body = (sent: object) => ({ body: sent })
const ok = { kind: "ok" }
const some = expect.arrayContaining([expect.anything()])

// ME stands for the id of the signed-in representative, ID for that of a seeded record.
test.each<[request: string, send: (api: Api) => Promise<unknown>, answer?: unknown, more?: object]>([
  [
    "GET /sales/client?from_updatedAt=0&exact_time=true&page=1&per_page=100&user=ME&withProductLines=true&populatedKeys[]=reps,tags,job_category,msl,paymentTerm,speciality",
    (api) => api.getClients(phone.userId, "0"),
    { ...ok, clients: some, isComplete: true },
  ],
  [
    "GET /sales/client?page=1&per_page=100&withProductLines=true&populatedKeys[]=reps,tags,job_category,msl,paymentTerm,speciality",
    (api) => api.getClients(),
  ],
  [
    "GET /sales/client/ID?populatedKeys[]=channel,chain,speciality,paymentTerm,customFields",
    (api) => api.getClientById(seeded("clients")),
    { ...ok, client: { name: expect.any(String), channel: expect.anything() } },
  ],
  [
    "GET /sales/client?disabled=true&assigned_to=ME&updatedAt=5&page=1&per_page=50",
    (api) => api.getDeletedClients("5"),
    { ...ok, deletedClients: [] },
  ],
  ["GET /sales/tag?per_page=20&page=1&disabled=false", (api) => api.getTags(), { ...ok, tags: some }],
  [
    "GET /sales/tag?per_page=20&page=1&from_updatedAt=5",
    (api) => api.getTags(undefined, { from_updatedAt: "5" }),
  ],
  [
    "GET /sales/speciality?disabled=false&per_page=200",
    (api) => api.getClientSpecialities(),
    { ...ok, specialities: some },
  ],
  [
    'GET /sales/client?assigned_to=["r1"]&isChain=true&disabled=false&per_page=200',
    (api) => api.getChains("r1"),
    ok,
  ],
  ["GET /sales/client-channel?disabled=false", (api) => api.getClientChannels(), some],
  [
    "GET /sales/customfields?disabled=false&per_page=100&with_custom_list_sources=true&populatedKeys=custom_list&module=clients",
    (api) => api.getAllCustomFields("clients"),
    some,
  ],
  ["GET /sales/client?isChain=true&search=A & B", (api) => api.getChainClients("A & B"), { data: [] }],
  ["GET /sales/client-channel?disabled=false", (api) => api.getChannelClients(""), { total_pages: 1 }],
  ["GET /sales/customfields?per_page=100", (api) => api.getCustomFields(), { data: some }],
  [
    "POST /sales/client",
    (api) => api.addNewClient({ name: "New" }),
    { ...ok, addedClientId: expect.anything() },
    body({ name: "New" }),
  ],
  ["POST /sales/client", (api) => api.addClient({ name: "New" }), undefined, body({ name: "New" })],
  ["GET /sales/client/ID", (api) => api.editClient(seeded("clients")), { name: expect.any(String) }],
  [
    "PUT /sales/client/ID",
    (api) => api.updateClient(seeded("clients"), { zip: "1" }),
    ok,
    body({ zip: "1" }),
  ],
  [
    "PUT /sales/client/ID",
    (api) => api.updateSelectedClient(seeded("clients"), { zip: "1" }),
    ok,
    body({ zip: "1" }),
  ],

  [
    'GET /sales/form?reps=["ME"]&disabled=false&page=1&per_page=50',
    (api) => api.getForms(),
    { ...ok, forms: some },
  ],
  ["GET /sales/form/ID", (api) => api.getFormDetails(seeded("forms")), { ...ok, formDetails: some }],
  ["POST /sales/activity-form-result", (api) => api.submitForm(write), ok, body(kept)],
  [
    'GET /sales/activity-form-result?page=1&form_id=f1&user=["r1"]&from_time=1&to_time=2',
    (api) => api.getFormsHistory("f1", null, "r1", 1, 2, ""),
    { ...ok, forms: [], responseData: { next_page_url: null } },
  ],
  [
    'GET /sales/activity-form-result?page=1&form_id=f1&user=["r1"]&client=["c1"]&from_time=1&to_time=2',
    (api) => api.getFormsHistory("f1", "c1", "r1", 1, 2),
  ],
  [
    "GET /sales/activity-form-result?page=2&form_id=f1",
    (api) => api.getFormsHistory("f1", null, "r1", 1, 2, "http://10.0.0.5:8080/results?page=2&form_id=f1"),
    { ...ok, forms: [] },
  ],
  [
    'GET /sales/visit?per_page=10&page=2&populatedKeys[]=notes,tasks,photos,forms,audits,tags,availability&rep=["ME"]&client=["c1"]&from=1&to=2',
    (api) => api.getTimeline(2, ["c1"], 1, 2),
    { ...ok, timeline: { visits: [] } },
  ],
  [
    'GET /main/api/v2/visit?per_page=10&page=1&reps=["r1"]&from=1',
    (api) => api.getAdminTimeline(undefined, undefined, 1, undefined, ["r1"]),
    ok,
  ],
  [
    "POST /main/api/v2/activity/note/comment/ID",
    (api) =>
      api.postNewComment(
        { comment: "Well done", time: 5, userId: "a1", userName: "huda", userType: "admin", name: "هدى" },
        { activityId: seeded("activities"), activityType: "note" },
      ),
    { ...ok, comment: { id: expect.any(String), comment: "Well done", userName: "huda" } },
    {
      headers: { username: "هدى" },
      body: { comment: "Well done", time: 5, user_id: "a1", user_name: "huda", user_type: "admin" },
    },
  ],
  ["GET /sales/plan/p1", (api) => api.getNewJourneyToCalendar("p1"), { build: some }],
  [
    "POST /sales/calendar?assignedToMe=true",
    (api) => api.submitCalendarSelectedClients({ clients: [] }),
    { ok: true },
    body({ clients: [] }),
  ],
  ["GET /sales/calendar/k1", (api) => api.getCalendarById("k1").catch(String)],
  [
    "PUT /sales/calendar/k1",
    (api) => api.updateCalendar("k1", { disabled: true }).catch(String),
    undefined,
    body({ disabled: true }),
  ],
  [
    "GET /sales/reminders?page=1&per_page=10000&populatedKeys[]=cover_photo&disabled=false",
    (api) => api.getClientReminders({ disabled: false }),
    some,
  ],
  [
    "POST /sales/reminders",
    (api) => api.addReminder({ ...write, sync_id: "s2" }),
    undefined,
    body({ ...kept, sync_id: "s2" }),
  ],
  ["PUT /sales/reminders/r1", (api) => api.UpdateReminder(write, "r1"), undefined, body(kept)],

  ["POST /sales/activity-availability", (api) => api.submitAvilableMslProducts(write), ok, body(kept)],
  ["PATCH /sales/activity-shelfshare", (api) => api.submitShlefShare(write), ok, body(kept)],
  ["PATCH /sales/activity-checkout-display", (api) => api.submitCheckoutDisplay(write), ok, body(kept)],
  ["PATCH /sales/activity-secondary-display", (api) => api.submitSecondaryDisplay(write), ok, body(kept)],
  ["POST /sales/activity-item-status", (api) => api.submitItemsStatus(write), {}, body(kept)],
  ["GET /sales/availability-msl/ID", (api) => api.getPlanoGramModel(seeded("availabilityLists")), some],
  ["POST /sales/activity-planogram", (api) => api.submitPlanoGram(write), ok, body(write)],

  [
    "GET /sales/product?populatedKeys[]=category,sub_category,media,measureunit_family,cover_photo&withVariants=true&per_page=200&page=1&active=true",
    (api) => api.getProducts({ active: true }),
    { ...ok, products: some, productVariants: some },
  ],
  [
    "GET /sales/msl-products?msl_id=m1,m2&per_page=250&page=1",
    (api) => api.getAllMslSalesProducts(["m1", "m2"]),
    [],
  ],
  ["GET /sales/inventory?per_page=20&page=1&warehouse_id=w1", (api) => api.getAllVurodEziInventory("w1"), []],
  ["GET /sales/inventory?per_page=80&page=1", (api) => api.fetchSalesInventory({ per_page: 80 }), some],
  ["GET /sales/measureunits?per_page=20&page=1", (api) => api.getAllSalesMeasureUnit(), some],
  ["GET /sales/tax?per_page=20&page=1", (api) => api.getAllSalesTaxes(), some],
  ["GET /sales/warehouse?type=main&per_page=100&page=1", (api) => api.getAllMainWareHouses(), some],
  ["GET /sales/pricelists?per_page=100&page=1", (api) => api.getAllPricesList(), some],
  ["GET /sales/pricelistsitems?per_page=500&page=1", (api) => api.getAllPricesListItems(), some],
  ["GET /sales/warehouse/ID", (api) => api.getAssaginedWareHouse(seeded("warehouses")), { type: "main" }],
  [
    "GET /sales/latest-serial?company_namespace=features&repidentifier=7",
    (api) => api.getLastSerialNumbersCount("features", "7"),
    { invoice: expect.any(Number), frm_count: 0 },
  ],

  [
    "GET /sales/fullinvoices?client_id=c1&page=1&_id=i1&per_page=100&is_void=false",
    (api) => api.getAllInvoiceCards("c1", "i1", "2025-01-01"),
    [],
  ],
  [
    "GET /sales/fullinvoices?client_id=c1&page=1&from_issue_date=2025-01-01&to_issue_date=2025-01-31&per_page=100&is_void=false",
    (api) => api.getAllInvoiceCards("c1", "i1", "2025-01-01", "2025-01-31"),
    [],
  ],
  [
    "POST /sales/fullinvoices",
    (api) => api.submitInvoice({ ...write, sync_id: "s3" }),
    ok,
    body({ ...kept, sync_id: "s3" }),
  ],
  [
    "POST /sales/payments",
    (api) => api.submitInvoicePayment({ ...write, sync_id: "s4" }),
    { ok: true },
    body({ ...kept, sync_id: "s4" }),
  ],
  ["GET /sales/payments?clients=c1", (api) => api.getPaymentList("r1", "c1"), []],
  [
    "GET /sales/clientbalancesummary?client_id=c1&with_invoices_exceeding_grace=true",
    (api) => api.getClientBalanceCounters("c1"),
    [{ total_balance: 0 }],
  ],
  [
    "GET /sales/statement-report?from_time=1&to_time=2&type=client&user=c1&per_page=10&sort=desc",
    (api) => api.getBalanaceStatment("c1", "1", "2"),
    { data: [], balanceForward: 0 },
  ],
  ["GET /sales/bankslists?me=true", (api) => api.getClientBankList(), some],
  [
    "GET /sales/transfer?creator=r1&per_page=10&page=2",
    (api) => api.getTransfers("r1", 2),
    { totalResults: 0, data: [] },
  ],
  [
    "POST /sales/transfer",
    (api) => api.submitLoad({ type: "load" }).catch(String),
    "Error: error in post load transfers ",
    body({ type: "load" }),
  ],
  [
    "POST /sales/proforma",
    (api) => api.submitProforma({ ...write, sync_id: "s5" }),
    ok,
    body({ ...kept, sync_id: "s5" }),
  ],
  [
    "GET /sales/proforma?creator=r1&per_page=10&page=1&withCycle=true",
    (api) => api.getProformaList("r1", 1),
    { totalPages: 0, totalResult: 0, currentPage: 1 },
  ],
  ["GET /sales/proforma?repidentifier=7&latestserial=true", (api) => api.getProformaOrder("7"), 0],
  ["GET /sales/cart?client_id=c1&type=invoice", (api) => api.getPromotionBasket("c1", "invoice"), null],
  [
    "GET /sales/cart?client_id=c1&type=invoice&postingInvoice=true",
    (api) => api.getPromotionBasket("c1", "invoice", true),
  ],
  [
    "POST /sales/cart?skip_notes=true",
    (api) => api.postPromotionBasket({ client_id: "c1", type: "invoice", items: [] }),
    { total: 0 },
    body({ client_id: "c1", type: "invoice", items: [] }),
  ],
  ["DELETE /sales/cart?client_id=c1&type=invoice", (api) => api.clearOnlineBaskets("c1", "invoice")],
  [
    "POST /sales/product-promotion?show_out_of_stock=true",
    (api) => api.getPromotionProduct("p1", "c1", undefined, "invoice").catch(String),
    undefined,
    body({ promotion_id: "p1", client_id: "c1", additional_items: [], type: "invoice" }),
  ],
  [
    "GET /sales/promotions?disabled=false&expired=false&client_id=c1&per_page=10&page=1",
    (api) => api.getAllPromotions("c1", 1, 10),
    { data: some },
  ],
  [
    "GET /sales/promotions?disabled=false&product[]=p1",
    (api) => api.fetchPromotionsForProduct({ product: ["p1"] }),
    { data: [] },
  ],

  [
    "GET /sales/asset?page=1&per_page=50&disabled=false&populatedKeys[]=media,cover_photo",
    (api) => api.fetchAssets(),
    { ...ok, assets: some },
  ],
  [
    "GET /sales/asset-type?page=1&per_page=50&disabled=false",
    (api) => api.fetchAssetTypes(),
    { ...ok, assetTypes: some },
  ],
  [
    "GET /sales/asset-unit?page=1&per_page=50&disabled=false&populatedKeys[]=media,cover_photo",
    (api) => api.fetchAssetUnits(),
    { ...ok, assetUnits: some },
  ],
  [
    "GET /sales/client-location?page=1&per_page=50&disabled=false&populatedKeys[]=client,media,cover_photo",
    (api) => api.fetchClientLocations(),
    { ...ok, clientLocations: some },
  ],
  [
    "GET /sales/client-contact?page=1&per_page=50&disabled=false",
    (api) => api.fetchClientContacts(),
    { ...ok, clientContacts: some },
  ],
  [
    "GET /sales/workorder?assignedToMe=true&page=1&per_page=5&populatedKeys[]=client,forms,media,cover_photo&from_updatedAt=0",
    (api) => api.fetchWorkOrders({ per_page: 5, from_updatedAt: "0" }),
    { ...ok, workOrders: some, ids: some },
  ],
  [
    "GET /sales/comments-thread?assignedToMe=true&page=1&per_page=100&populatedKeys[]=media",
    (api) => api.fetchCommentThreads(),
    { ...ok, commentThreads: some },
  ],
  [
    "GET /sales/workorder-request?creator._id=ME&page=1&per_page=50&populatedKeys[]=client,media",
    (api) => api.fetchWorkRequests(),
    { ...ok, workRequests: some },
  ],
  [
    "GET /sales/workorder-category?page=1&per_page=50&disabled=false",
    (api) => api.fetchWorkOrderCategories({ disabled: false }),
    { ...ok, workOrderCategories: some },
  ],
  [
    "GET /sales/customfields?page=1&per_page=200&disabled=false&module[]=asset,asset-unit,rep",
    (api) => api.fetchCustomFields(),
    { ...ok, customFields: some },
  ],
  [
    "GET /sales/workorder/ID?populatedKeys[]=client,forms,media,cover_photo,asset_units,assets,workorder_categories,assigned_to",
    (api) => api.fetchWorkOrderById(seeded("workOrders")),
    {
      ...ok,
      workOrder: {
        client: { name: expect.any(String) },
        creator: { type: "admin" },
        start_date: expect.any(Number),
      },
    },
  ],
  [
    "GET /sales/workorder-request/ID?populatedKeys[]=client,media",
    (api) => api.fetchWorkRequestById(seeded("workRequests")),
    { ...ok, workRequest: { status: expect.any(String) } },
  ],
  [
    "PUT /sales/workorder/ID",
    (api) => api.updateWorkOrder(seeded("workOrders"), { ...write, status: "done" }),
    ok,
    body({ ...kept, status: "done" }),
  ],
  [
    "POST /sales/comments-thread",
    (api) => api.addCommentThread({ ...write, content: "Done" }),
    { ...ok, commentThread: { content: "Done" } },
    body({ ...kept, content: "Done" }),
  ],
  [
    "POST /sales/workorder",
    (api) => api.addWorkOrder({ ...write, name: "Repair" }),
    { ...ok, workOrder: { name: "Repair" } },
    body({ ...kept, name: "Repair" }),
  ],
  [
    "POST /sales/workorder-request",
    (api) => api.addWorkOrderRequest({ ...write, name: "Repair" }),
    { ...ok, workOrderRequest: { name: "Repair" } },
    body({ ...kept, name: "Repair" }),
  ],
  // Only a write with a `sync_id` can wait in the queue when it fails.
  [
    "PUT /sales/workorder-request/ID",
    (api) => api.updateWorkOrderRequest(seeded("workRequests"), { status: "rejected" }),
    ok,
    body({ status: "rejected", sync_id: expect.any(String), time: expect.any(Number), route: null }),
  ],
  [
    "POST /sales/asset",
    (api) => api.addAsset({ ...write, name: "Fridge" }),
    { ...ok, asset: { name: "Fridge" } },
    body({ ...kept, name: "Fridge" }),
  ],

  [
    "GET /sales/storecheck-template?withSources=true&disabled=false",
    (api) => api.getRetailExecutionTemplates({}),
    some,
  ],
  [
    "GET /sales/storecheck-template?client=c1&withSources=true&disabled=false",
    (api) => api.getRetailExecutionTemplates({ client: "c1" }),
  ],
  ["POST /sales/activity-storecheck", (api) => api.submitRetailExecution(write), {}, body(kept)],
  ["GET /sales/return-reason?per_page=100", (api) => api.fetchReturnReason(), { ...ok, returnReasons: some }],
  [
    "GET /sales/item-status-type?page=1&per_page=50&disabled=false",
    (api) => api.fetchItemStatusTypes(),
    { ...ok, itemStatusTypes: some },
  ],
  [
    'GET /sales/sales-custom-invoice-prints?visibility=true&per_page=5000&sortBy[]={"field":"position","type":"asc"}',
    (api) => api.fetchCustomInvoice(),
    { ...ok, customInvoice: some },
  ],
  [
    "POST /sales/quick-convert-to-pdf",
    (api) => api.quickConvertToPdf({ document_type: "form" }),
    { _id: expect.any(String) },
    body({ document_type: "form" }),
  ],
  [
    "GET /sales/quick-convert-to-pdf/d1?populatedKeys=print_media",
    (api) => api.fetchPdfFile("d1").catch(String),
  ],
  [
    "POST /sales/unsynced-log",
    (api) => api.sendUnsyncedRequestsToServer({ data: {} }),
    ok,
    body({ data: {} }),
  ],
  // The last parameters have defaults: otherwise, Jest would pass a callback of its own.
])("%s", async (request, send, answer = undefined, more = {}) => {
  const world = office.world("features")
  world.received = []
  const given = await send(phone.api)
  expect(addressOf(world.received[0]!)).toBe(request)
  expect(world.received[0]).toMatchObject(more)
  if (answer !== undefined) expect({ given }).toMatchObject({ given: answer })
})

/** The address as the back office got it, with ME and ID in place of what differs from run to run. */
const addressOf = (received: Received) =>
  requestLine(received)
    .replaceAll(phone.userId, "ME")
    .replace(/\b[0-9a-f]{24}\b/g, "ID")

describe("when something fails", () => {
  const unavailable = { status: 503, message: "Closed" }
  type Failing = (api: Api, fail: () => void) => Promise<unknown>

  test.each<[operation: string, send: Failing, call: string, given: unknown]>([
    [
      "getTags",
      (api, fail) => api.getTags(fail, { per_page: 5 }),
      "GET /sales/tag",
      "Error: error in geting tagsClosed",
    ],
    [
      "getProducts",
      (api, fail) => api.getProducts({ per_page: 5 }, fail),
      "GET /sales/product",
      { kind: "bad-data" },
    ],
    [
      "getAllSalesMeasureUnit",
      (api, fail) => api.getAllSalesMeasureUnit({ per_page: 1 }, fail),
      "GET /sales/measureunits",
      "Error: Error: error in response SalesMeasureUnit",
    ],
    [
      "getAllPricesListItems",
      (api, fail) => api.getAllPricesListItems({ per_page: 5 }, fail),
      "GET /sales/pricelistsitems",
      "Error: Error: error in response pricelistitems page",
    ],
    [
      "fetchWorkOrders",
      (api, fail) => api.fetchWorkOrders({ per_page: 1 }, fail),
      "GET /sales/workorder",
      "Error: Error: Error in response fetch workorders",
    ],
  ])("%s has failed as a whole with a later page", async (_operation, send, call, given) => {
    // Called after the first page, this makes the second one fail.
    const fail = () => office.world("features").fail({ call, ...unavailable })
    expect(await send(phone.api, fail).catch(String)).toEqual(given)
  })

  test.each<[operation: string, send: (api: Api) => Promise<unknown>, given: unknown]>([
    ["getClients", (api) => api.getClients(), { kind: "server", temporary: true }],
    ["getClientChannels", (api) => api.getClientChannels(), "Error: Error: server"],
    ["getChainClients", (api) => api.getChainClients(), "Error: Error: Closed"],
    ["getClientById", (api) => api.getClientById("c1"), { kind: "server", temporary: true }],
    ["getPlanoGramModel", (api) => api.getPlanoGramModel("m1"), "Error: error in get planogram model for m1"],
    ["submitItemsStatus", (api) => api.submitItemsStatus({}), "server"],
    ["submitInvoice", (api) => api.submitInvoice({}), "server"],
    ["submitProforma", (api) => api.submitProforma({}), { kind: "server", temporary: true }],
    ["submitInvoicePayment", (api) => api.submitInvoicePayment({}), "Error: error in response sales payment"],
    ["postPromotionBasket", (api) => api.postPromotionBasket({}), "Error: Error: Closed"],
    ["clearOnlineBaskets", (api) => api.clearOnlineBaskets("c1", "invoice"), "Error: server"],
    ["getProformaList", (api) => api.getProformaList("r1", 1), "Error: error in get proforma list"],
    ["updateWorkOrder", (api) => api.updateWorkOrder("w1", {}), "Error: server"],
    ["addCommentThread", (api) => api.addCommentThread({}), "server"],
    ["quickConvertToPdf", (api) => api.quickConvertToPdf({}), "Error: Error: Closed"],
  ])("%s tells it in its own way", async (_operation, send, given) => {
    office.world("features").fail({ call: "*", ...unavailable })
    expect(await send(phone.api).catch(String)).toEqual(given)
  })

  test("a rejected work request waits in the queue", async () => {
    office.world("features").fail({ call: "*", ...unavailable })
    await phone.api.updateWorkOrderRequest("w1", { status: "rejected" })
    const waiting = DB.get()
      ?.list("UnSynced")
      .map((request) => JSON.parse(request.payload ?? ""))
    expect(waiting).toContainEqual(
      expect.objectContaining({ status: "rejected", sync_id: expect.any(String) }),
    )
  })
})

describe("a pull of clients", () => {
  const world = () => office.world("features")
  beforeEach(() => world().reset({ clients: 250 }))

  test("hands over one page after the other", async () => {
    const pages: string[] = []
    const answer = await phone.api.getClients(null, "0", undefined, async (clients, isLastPage) => {
      pages.push(`${clients.length} begun`)
      await new Promise((done) => setTimeout(done, 20))
      pages.push(isLastPage ? "last stored" : "stored")
    })
    expect(pages).toEqual(["100 begun", "stored", "100 begun", "stored", "50 begun", "last stored"])
    expect(answer).toEqual({ kind: "ok", clients: [], isComplete: true })
  })

  test.each([
    { failures: 4, isComplete: true, found: 250 },
    { failures: 5, isComplete: false, found: 100 },
  ])(
    "says whether it is complete after $failures failures in a row",
    async ({ failures, isComplete, found }) => {
      const progress = jest.fn((_total: number, received: number) => {
        if (received === 100) world().fail({ call: "GET /sales/client", status: 500, times: failures })
      })
      const answer = await phone.api.getClients(null, null, progress)
      expect(answer).toMatchObject({ kind: "ok", isComplete, clients: { length: found } })
      expect(progress).toHaveBeenLastCalledWith(250, found)
    },
  )
})

test("the timeline begins with the latest day", async () => {
  const answer = await phone.api.getTimeline()
  if (answer.kind !== "ok") throw new Error(answer.kind)
  const days = answer.timeline.visits
  expect(days.length).toBeGreaterThan(1)
  const times = days.map(({ activities }) => Number(activities[0]?.timestamp))
  expect(times).toEqual([...times].sort((one, other) => other - one))
  expect(days.every(({ date, activities }) => activities.every((visit) => visit.date === date))).toBe(true)
})

test("the minutes between two moments leave out whole hours", () => {
  expect(phone.api._getDuration(0, 3_600_000 + 25 * 60_000)).toBe("25")
  expect(phone.api._getDuration(25 * 60_000, 0)).toBe("0")
})
