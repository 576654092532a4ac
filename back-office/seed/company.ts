/*
 * Builds the fixed tables of the demo company, from its representatives and admins to its settings
 * and journey calendar. Constants are built from top to bottom and use those above them:
 * representatives need the job categories and lines, and reminders and the calendar need the
 * representatives and the admin. Rights are read from the fields of the app's own schemas, so a
 * flag added there is allowed here too, unless it is turned off by name.
 */
import type { SchemaName } from "../../app/database/engine/types"
import { schemas } from "../../app/database/schemas"
import { HERE } from "../call"
import { objectId, rows } from "../table"
import { dayOf, moment, turn } from "./random"

/** Every flag of a rights record, allowed. */
const allRights = (schema: SchemaName) =>
  Object.fromEntries(
    Object.keys(schemas[schema].fields)
      .filter((flag) => flag !== "_id")
      .map((flag) => [flag, true]),
  )

export const modules = [
  "Basic",
  "Sales",
  "Pre Sales",
  "Store Check",
  "Retail Execution",
  "Item Status",
  "Forms",
  "Media",
  "Schedule",
  "CMMS",
  "promotion",
]

/**
 * `frequency` reports the first row of the lines table, so the order here matters.
 */
const lines = rows("lines", [
  { name: "Food", local_name: "الأغذية" },
  { name: "Home care", local_name: "العناية بالمنزل" },
])

/**
 * Positions count in this list. `tags[12]` is "Shelf", the first photo tag after four client and
 * eight area tags, and the area tags follow the order of `districts` in the client seeds. Put a
 * new client or area tag in, and the 12 has to move with it.
 */
const tags = rows("tags", [
  ...[
    ["Key account", "client"],
    ["Wholesale", "client"],
    ["Open late", "client"],
    ["Cash only", "client"],
    ["Sweifieh", "area"],
    ["Jabal Amman", "area"],
    ["Abdoun", "area"],
    ["Shmeisani", "area"],
    ["Tla' Al-Ali", "area"],
    ["Marka", "area"],
    ["Jubeiha", "area"],
    ["الهاشمي", "area"],
    ["Shelf", "photo"],
    ["Shop front", "photo"],
    ["Cooler", "photo"],
    ["عرض خاص", "photo"],
  ].map(([tag, type]) => ({ tag, type })),
])

/**
 * `index` gives both the id and the order, so it must not repeat across categories: the first uses
 * 0 to 5 and the second goes on from 6. `more` is spread last so that it can override a default,
 * as job 6 does with `is_required`.
 */
const job = (index: number, type: number, description: string, more = {}) => ({
  _id: objectId("jobs", index),
  type,
  description,
  order: index,
  is_required: false,
  ...more,
})
/**
 * Forms, products and lists are named by table and position alone. Importing the availability
 * lists would make a circle, since the client seeds already import `company`. List 0 is the dairy
 * one and list 1 the checkout sweets.
 */
const jobCategories = rows("jobCategories", [
  {
    en_name: "Store visit",
    ar_name: "زيارة المتجر",
    description: "What every visit is for",
    is_sequence: false,
    jobs: [
      job(0, 1, "Photo of the shelf", { tag: tags[12] }),
      job(1, 2, "Anything new in the shop?"),
      job(2, 3, "Customer satisfaction", { form_id: objectId("forms", 0) }),
      job(3, 4, "Count the labneh", { product_id: objectId("products", 0) }),
      job(4, 5, "Availability of dairy", { msl_id: objectId("availabilityLists", 0) }),
      job(5, 11, "Cooler check", { template_id: objectId("storeChecks", 0) }),
    ],
  },
  {
    en_name: "Key account audit",
    ar_name: "تدقيق الحسابات الرئيسية",
    description: "Monthly audit of chain stores",
    is_sequence: false,
    jobs: [
      job(6, 0, "Tidy the shelf, before and after", { is_required: true }),
      job(7, 7, "Shelf share", { msl_id: objectId("availabilityLists", 0) }),
      job(8, 8, "Secondary displays", { msl_id: objectId("availabilityLists", 0) }),
      job(9, 9, "Checkout displays", { msl_id: objectId("availabilityLists", 1) }),
      job(10, 10, "Item status", { product_id: objectId("products", 1) }),
    ],
  },
])

/**
 * Twelve names serve 24 representatives, so those from index 12 on get " (2)" after the name.
 */
const names = [
  "Layla Haddad",
  "Omar Khalil",
  "Rania Nasser",
  "Sami Barakat",
  "Huda Mansour",
  "Yousef Qasem",
  "Dina Awad",
  "Tariq Zaid",
  "Maha Issa",
  "Fadi Saleh",
  "نور الشريف",
  "خالد العمري",
]

/**
 * The first is the demo account, "rep". The second gets the jobs of the visited client, one of them required.
 */
const reps = rows(
  "reps",
  Array.from({ length: 24 }, (_, index) => ({
    name: turn(names, index) + (index < names.length ? "" : " (2)"),
    username: index ? `rep${index + 1}` : "rep",
    permissions: {
      ...allRights("Permissions"),
      // These narrow what a representative can do.
      auto_close_visit_when_out_of_geo_fence: false,
      end_visit_when_low_accuracy: false,
      rep_can_skip_cart_calculation_until_checkout: false,
    },
    settings: { allowable_accuracy: 100, location_permission: "while_using" },
    job_option: index === 1 ? 2 : 1,
    job_category: [jobCategories[0]],
    msl_sales: [objectId("salesLists", 0)],
    lines,
    identifier: 101 + index,
    live_location: true,
    force_online_connectivity: false,
    assigned_warehouse: objectId("warehouses", 2 + index),
    assigned_main_warehouse: objectId("warehouses", 0),
    assigned_plan: objectId("plans", index),
    teams: [objectId("teams", index % 3)],
    customFields: {},
    phone: `+962 70 000 ${1000 + index}`,
    profile_pic: `${HERE}/files/person-${index}.png`,
    linked_to_device: false,
    integration_id: `R${101 + index}`,
    monthly_sales_target: 12_000_000,
    daily_target_visit: 8,
    sales_type: 1,
  })),
)

/**
 * The first admin is also named as the creator of the reminders and the editor of the calendar.
 * Rights are grouped by area here, while a representative has one flat record.
 */
const admins = rows("admins", [
  {
    name: "Salma Nabulsi",
    email: "admin@demo.example",
    owner: true,
    profile_photo: `${HERE}/files/person-90.png`,
    permissions: {
      client: allRights("AdminClientPermissions"),
      representative: allRights("AdminRepresentativePermissions"),
      settings: allRights("AdminSettingsPermissions"),
      sales: allRights("AdminSalesPermissions"),
      reports: allRights("AdminReportsPermissions"),
      timeline: allRights("AdminTimelinePermissions"),
      form: allRights("AdminFormPermissions"),
      product: allRights("AdminProductPermissions"),
      home: allRights("AdminHomePermissions"),
    },
  },
])

/** One document for each kind. The visit settings are read from the last one. */
const settings = rows("settings", [
  {
    sales: {
      currency: "JOD",
      tax_number: "TN-1002003",
      name_on_invoice: "Orvanta Trading Co.",
      invoice_footer: "Thank you for your business - شكراً لتعاملكم معنا",
      hide_line_item_tax: false,
      show_total_in_words: true,
      line_total_key: "line_total",
      logo: `${HERE}/files/logo.png`,
    },
    // With promotions on, every basket is priced online.
    promotions: { promotions_enabled: false },
  },
  { live_location: { active: true, from: "07:00", to: "20:00" } },
  { geofencing: { visit_strict: true, visit_start: true, visit_end: true, radius: 350 } },
  { visit: { _id: objectId("settings", 3), manual_product_line_selection: false } },
])

/**
 * `GET /sales/feedback-options` lists these.
 */
const feedbackOptions = rows(
  "feedbackOptions",
  ["Order placed", "Nothing needed", "Owner absent", "Shop closed", "طلب زيارة أخرى"].map((label) => ({
    label,
  })),
)

/**
 * Reminder n is about client n, and all of them go to the demo account. The index fills the last
 * digit of `sync_id`, so the id keeps its usual length for up to ten reminders.
 */
const reminders = rows(
  "reminders",
  [
    ["Collect the signed contract", "Ask for the manager"],
    ["New cooler arrives", "Check that there is room beside the entrance"],
    ["عرض نهاية الشهر", "تذكير العميل بعروض الألبان"],
  ].map(([name, content], index) => ({
    name,
    content,
    clients: [objectId("clients", index)],
    reps: [reps[0]?._id],
    teams: [],
    visibility: turn(["reps", "public"], index),
    from: moment(-1),
    to: moment(7, 23),
    company_namespace: ["demo"],
    creator: { _id: admins[0]?._id, type: "admin", name: admins[0]?.name },
    photo: "",
    sync_id: `00000000-0000-4000-8000-00000000000${index}`,
  })),
)

/**
 * The journey calendar. Each entry puts its clients on the days from `startsAt` up to `endsAt`: two routes and some
 * single clients for every working day of the demo account.
 */
const weekdays = ["Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"]
/**
 * Seven days with three entries each make 21. A day takes eight clients in a row, three for each
 * route and two single ones: Sunday has 0 to 2, 3 to 5, and 6 and 7, and Monday starts at 8. The
 * remainder of 50 wraps Saturday round, from 48 and 49 to 0, and keeps to the first fifty clients,
 * which must therefore exist. An empty name marks the entry without a route or hours.
 */
const calendar = rows(
  "calendar",
  weekdays.flatMap((day, weekday) =>
    ["West", "Centre", ""].map((name, route) => ({
      type: "weekly",
      occurrences: 0,
      startsAt: dayOf(moment(-60)),
      endsAt: dayOf(moment(365)),
      details: { days: [day], every: 1 },
      plan: reps[0]?.assigned_plan,
      editor: { _id: admins[0]?._id, name: admins[0]?.name },
      routes: name ? [{ _id: objectId("routes", route), name: `${name} route` }] : [],
      from: name ? "09:00" : "",
      to: name ? "13:00" : "",
      clients: Array.from({ length: name ? 3 : 2 }, (_, place) => ({
        client: objectId("clients", (weekday * 8 + route * 3 + place) % 50),
      })),
    })),
  ),
)

/**
 * The client seeds read `reps`, `tags`, `jobCategories` and `lines` from here by position or type.
 * The empty arrays are tables that start without rows.
 */
export const company = {
  reps,
  admins,
  settings,
  /** The answer about the installed version of the application. */
  releases: rows("releases", [{ expired: false, is_severe: false, expires_on: 0 }]),
  lines,
  tags,
  jobCategories,
  feedbackOptions,
  reminders,
  calendar,
  /** Commands that wait for phones, each in the partition of its representative. */
  commands: [],
  /** Working days: one row for a representative and a day. */
  days: [],
  events: [],
  clicks: [],
  supportLogs: [],
}
