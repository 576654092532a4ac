import { recordIds } from "../../../database/record-ids"
import * as models from "."

const {
  Admin,
  AssetModel,
  AssignedProductMedia,
  Client,
  ClientFields,
  ClientLocationModel,
  CommentThreadModel,
  Form,
  FormDetails,
  PriceListItem,
  Product,
  Reminder,
  Rep,
  SalesInventory,
  Serials,
  User,
  Visit,
  VisitTimeline,
  WareHouse,
  WorkOrderModel,
  WorkRequestModel,
  addIdsToPermissions,
  serializeMedia,
} = models

describe("a model", () => {
  test("has defaults of its own, which any given attribute replaces", () => {
    const [one, other] = [new Client(), new Client()]
    one.tags.push({ _id: "t1", tag: "Key account", type: "client" })
    expect(other.tags).toEqual([{ _id: "", tag: "", type: "", disabled: false }])
    expect(new Client({ radius: undefined, id: "c1" })).toMatchObject({ radius: undefined, id: "c1", lat: 0 })

    one.setAttributes({ disabled: true })
    expect(one.disabled).toBe(true)
    expect(new Product()).toEqual({})
  })

  test("has the class by which it was asked for, and nothing but its fields", () => {
    const rep = Rep.from({ _id: "r1", permissions: {}, password: "secret" })
    expect(rep).toBeInstanceOf(Rep)
    expect(Object.keys(rep)).not.toContain("password")
    expect(new ClientFields({ _id: "f1", name: "Size", local_name: "", key: "size", type: "text" })).toEqual({
      _id: "f1",
      name: "Size",
      local_name: "",
      key: "size",
      type: "text",
      value: "",
      sources: null,
    })
  })
})

const file = (name: string, thumbnails?: object[] | null) => ({
  _id: name,
  ContentType: "image/png",
  media_type: "image",
  mime_type: "image/png",
  publicUrl: `https://files/${name}`,
  createdAt: "2025-01-01",
  ...(thumbnails !== undefined && { thumbnails }),
})
const [small, medium, large] = [file("small"), file("medium"), file("large")]
const picture = file("picture", [small, medium, large])
const plain = file("plain", [])
/** What the phone keeps of such a file. */
const kept = (name: string) => {
  const { ContentType, ...media } = file(name)
  return { ...media, contentType: ContentType }
}
const creator = { _id: "a1", type: "admin", name: "Huda", email: "huda@example.com" }
const ids = { assigned_to: ["r1"], assets: [], asset_units: [], workorder_categories: [] }
const visit = {
  _id: "",
  id: 7,
  visit_id: "v7",
  user_name: "Omar",
  client_name: "Al Noor",
  time: new Date(2025, 0, 5, 14, 5).getTime(),
  start_time: Date.now() - 3_600_000,
  total_time: 0,
  notes: [],
  photos: [],
  tasks: [],
  forms: [],
  audits: [],
}

test.each<[title: string, made: object, expected: object]>([
  [
    "a client's missing details have their usual values",
    Client.from({ _id: "c1", lat: "31.95", geofencing_radius: null, paymentTerm: null, tax_number: 4711 }),
    {
      id: "c1",
      lat: 31.95,
      lng: Number.NaN,
      radius: -1,
      payment_type: "credit",
      paymentTerm: 0,
      financials: { id: "c1", creditLimit: null },
      tax_number: "4711",
      lastLocationUpdate: null,
      assignedTo: [],
      lines: [],
      name: undefined,
    },
  ],
  ["a geofence without radius stays one", Client.from({ _id: "c1", geofencing_radius: 0 }), { radius: 0 }],
  [
    "a client's own record tells more",
    Client.fromDetails({
      _id: "c1",
      lat: "31.95",
      assigned_to: ["r1"],
      status: {},
      speciality: [{ _id: "s1", name: "Dairy" }],
      specialities: [{ _id: "s1", name: "Dairy" }],
      lines: undefined,
      customFields: {
        front: { media_id: "m1", ...picture },
        door: { media_id: "m2", ...plain },
        hours: "8-23",
      },
    }),
    {
      lat: "31.95",
      assignedTo: [{ _id: "r1" }],
      status: null,
      isChain: false,
      speciality: [{ _id: "s1", name: "Dairy" }],
      specialities: [{ _id: "s1", name: "Dairy" }],
      lines: undefined,
      customFields: {
        front: { _id: "picture", uri: "https://files/large" },
        door: { _id: "plain", uri: "https://files/plain" },
        hours: "8-23",
      },
    },
  ],
  [
    "a permission that isn't sent has no value, though its default is yes",
    User.from({
      _id: "r1",
      permissions: { rep_can_create_invoice_out_of_visit: true },
      customFields: { a: 1 },
    }),
    {
      id: "r1",
      permissions: {
        _id: recordIds.USER_PERMISSIONS_ID,
        repCanCreateInvoicesOutOfVisit: true,
        repCanCreateSalesOrder: undefined,
      },
      settings: {},
      force_online_connectivity: false,
      assigned_warehouse: "",
      selected_product_lines: [],
      customFields: '{"a":1}',
    },
  ],
  [
    "a new user may sell",
    new User(),
    { permissions: { repCanCreateSalesOrder: true, repCanAddClient: false } },
  ],
  [
    "a visit takes only who, where and when",
    Visit.from({ client: "c1", journey_id: "j1" }),
    { clientId: "c1", journeyId: "", visitType: "VISIT" },
  ],
  [
    "a file without caption has an empty one, and no type of its own",
    AssignedProductMedia.from({ _id: "m1" }),
    { caption: "", type: undefined, isClicked: false },
  ],
  ["a reminder without picture says so", Reminder.from({ _id: "r1" }), { cover_photo: "{}" }],
  [
    "fields of forms are stored under both ids",
    Form.from({ _id: "65f0", fields: [{ key: "q1" }] }),
    { fields: [{ key: "q1", _id: "q165f0" }] },
  ],
  [
    "an open question has neither yes nor no",
    FormDetails.from({ type: "boolean" }),
    { state: { selectedOption: "NONE" }, options: [], payload: null },
  ],
  ["an unknown kind of field shows nothing", FormDetails.from({ type: "hologram" }), { state: undefined }],
  [
    "a product without place comes last, and its picture is the small one",
    Product.from({ _id: "p1", cover_photo: picture, variants: [{ _id: "v1", position: 0 }, { _id: "v2" }] }),
    {
      position: 9999,
      product_img: "https://files/large",
      measureunit_family: [],
      variants: [{ position: 0, default: false }, { position: 9999 }],
    },
  ],
  ["a deleted product isn't sold", Product.from({ active: true, disabled: true }), { active: false }],
  [
    "stock goes by its variant",
    SalesInventory.from({
      _id: "x",
      variant_id: "v1",
      listed_price: "1500",
      UpdatedAt: "2025-01-01T00:00:00Z",
    }),
    { _id: "v1", listed_price: 1500, UpdatedAt: "1735689600000", product_local_name: "" },
  ],
  [
    "a question about stock shows the line as it comes",
    SalesInventory.fromQuery({ listed_price: "1500", product_local_name: "لبنة" }),
    { listed_price: "1500", product_local_name: "" },
  ],
  [
    "a main warehouse belongs to nobody",
    WareHouse.fromMain({ _id: "w1", rep_id: "r1" }),
    { _id: "w1", rep_id: "" },
  ],
  ["a missing counter has no value", Serials.from({ formResult: 7 }), { frm_count: 7, invoice: undefined }],
  [
    "an asset's files have the third thumbnail, or themselves",
    AssetModel.from({ _id: "a1", creator, media: [picture, plain, null], cover_photo: plain }),
    {
      media: [
        { ...kept("picture"), thumbnail: kept("large") },
        { ...kept("plain"), thumbnail: kept("plain") },
      ],
      cover_photo: { ...kept("plain"), thumbnail: kept("plain") },
      location: null,
      creator: "Huda",
    },
  ],
  [
    "a work order's files have the first thumbnail, or none",
    WorkOrderModel.from({ ...ids, creator, media_populated: [picture, plain], build: [{ day: "Sun" }] }),
    {
      media: [{ ...kept("picture"), thumbnail: kept("small") }, kept("plain")],
      cover_photo: null,
      assigned_to: [{ _id: "r1" }],
      start_date: 0,
      due_date: undefined,
      build: ["Sun"],
      teams: [],
      creator: { _id: "a1", type: "admin", name: "Huda" },
    },
  ],
  [
    "a work order that refers to nothing needs no lists",
    WorkOrderModel.from({ creator, assets: null }),
    { assets: [], assigned_to: [], client: {} },
  ],
  [
    "a comment's files have the second thumbnail",
    CommentThreadModel.from({ creator, media_populated: [picture, file("one", [small])] }),
    { content: "", media: [{ thumbnail: kept("medium") }, { thumbnail: kept("small") }] },
  ],
  [
    "a work request without urgency has none",
    WorkRequestModel.from({ ...ids, creator, workorder_categories: null }),
    { priority: 0, priority_human: undefined, workorder_categories: undefined, client: {} },
  ],
  [
    "a site keeps longitude first",
    ClientLocationModel.from({ creator, client: creator, geoPoint: { coordinates: [35.9, 31.9] } }),
    { geoPoint: [35.9, 31.9], client: { _id: "a1", client_code: undefined } },
  ],
  [
    "a visit that still runs has lasted until now",
    VisitTimeline.from(visit),
    {
      id: "7",
      time: "02:05 PM",
      date: "Sunday 2025-01-05",
      duration: expect.stringMatching(/^01:00:0/),
      visitId: "v7",
    },
  ],
])("%s", (_title, made, expected) => {
  expect(made).toMatchObject(expected)
})

test("a record without what its model must read fails, so that no half of it is stored", () => {
  expect(() => AssetModel.from({ _id: "a1" })).toThrow()
  expect(() => User.from({ message: "Try later" })).toThrow()
  expect(() => Admin.from({ message: "Try later" })).toThrow()
  expect(() => addIdsToPermissions({} as never)).toThrow()
})

test("a visit without some of its lists shows the others", () => {
  const note = { _id: "n1", time: 5, content: "Closed", comments: null }
  const { activities } = VisitTimeline.from({ ...visit, notes: [note], audits: undefined, forms: null })
  expect(activities).toMatchObject([{ payload: "Closed", commentsCount: 0, comments: [] }])
})

test("a file keeps the type that it names in the usual way", () => {
  expect(serializeMedia({ _id: "m1", contentType: "image/webp", ContentType: "image/png" })).toEqual({
    _id: "m1",
    contentType: "image/webp",
  })
})

test("changes are marked with their time, or with now", () => {
  const before = Date.now()
  expect(Number(PriceListItem.from({}).updatedAt)).toBeGreaterThanOrEqual(before)
})

test("an admin is named differently at sign-in and in his own record", () => {
  const groups = [
    "client",
    "form",
    "home",
    "product",
    "reports",
    "representative",
    "sales",
    "settings",
    "timeline",
  ]
  const permissions = () => Object.fromEntries(groups.map((group) => [group, { can_view: true }]))
  const signedIn = Admin.fromSignIn({
    admin: "a1",
    photo: "p.png",
    modules: ["Sales"],
    email: "x",
    permissions: permissions(),
  })
  expect(signedIn).toMatchObject({
    admin_id: "a1",
    photo: "p.png",
    modules: ["Sales"],
    user_name: "",
    _id: "",
  })
  expect(signedIn.adminPermissions).toMatchObject({
    _id: recordIds.ADMIN_PERMISSIONS_ID,
    representative: { _id: recordIds.ADMIN_REP_PERMISSIONS_ID, can_view: true },
  })
  const own = Admin.from({
    _id: "a1",
    profile_photo: "p.png",
    email: "huda@example.com",
    permissions: permissions(),
  })
  expect(own).toMatchObject({ admin_id: "a1", photo: "p.png", modules: [], user_name: "huda@example.com" })
})

describe("activities of a visit", () => {
  const comment = { _id: "k1", comment: "Well done", user_name: "Huda", user_type: "admin" }
  const activity = (more: object) => ({ _id: "x", time: 1, comments: [], ...more })

  test("come by kind, each with its comments", () => {
    const { activities } = VisitTimeline.from({
      ...visit,
      notes: [activity({ content: "Closed", comments: [comment] })],
      photos: [activity({ media: [picture] }), activity({})],
      tasks: [activity({ start_photo: "before.png", end_media: [picture] })],
      audits: [
        activity({
          audits: [{ _id: "d1", product_id: "p1", product_name: "Labneh", inventories: [{ shelf_qun: 3 }] }],
        }),
      ],
    })
    expect(activities).toMatchObject([
      {
        activityType: "note",
        payload: "Closed",
        commentsCount: 1,
        comments: [{ id: "k1", userType: "admin" }],
      },
      { activityType: "photo", payload: "https://files/picture" },
      { activityType: "photo", payload: undefined },
      { activityType: "task", payload: { startPhoto: "before.png", endPhoto: "https://files/picture" } },
      {
        activityType: "audit",
        payload: [
          { product: { _id: "p1", name: "Labneh" }, inventories: [{ shelf_qun: "3", store_qun: "" }] },
        ],
      },
    ])
  })

  const option = (text: string) => ({ key: expect.any(String), title: text, value: text })
  test.each<[type: string, value: unknown, state: object, options?: unknown]>([
    ["text", "Fine", { text: "Fine" }],
    ["boolean", false, { selectedOption: "NO" }],
    ["boolean", [], { selectedOption: "YES" }],
    ["list", "Small", { selectedOption: option("Small") }, [option("Small")]],
    ["list", ["Small"], { selectedOption: ["Small"] }],
    ["multi_select", "Red,Blue", { selectedOptions: [option("Red"), option("Blue")] }, ["Red", "Blue"]],
    ["multi_select", "", { selectedOptions: null }],
    // A field that the user left untouched is sent as an empty list.
    ["multi_select", [], { selectedOptions: null }],
    ["barcode_scan", "590", {}],
  ])("answer of a %s field: %j", (type, value, state, options = value) => {
    const form = activity({ results: { q1: { type, label: "How?", value } } })
    const [filled] = VisitTimeline.from({ ...visit, forms: [form] }).activities
    expect(filled?.payload).toEqual([{ type, name: "How?", key: "q1", payload: null, options, state }])
  })
})
