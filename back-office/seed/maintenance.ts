/*
 * Builds the upkeep side of the demo company: files, equipment and where it stands, the jobs on
 * it, requests for such jobs and comments. The tables are constants computed while the module
 * loads, and each reads ids from those above it, so their order in the source has to follow their
 * dependencies. Locations come from clients, assets from locations, units from assets, and work
 * orders from nearly all of them. Links are dealt out by row number with `turn`, which wraps
 * around when a list is shorter than the table being filled.
 */
import { HERE } from "../call"
import { objectId, rows } from "../table"
import { clientSeeds } from "./clients"
import { company } from "./company"
import { formSeeds } from "./forms"
import { dayOf, moment, turn } from "./random"

/**
 * An empty list would leave this undefined without an error, which is why later uses read it with
 * `?.`.
 */
const [rep] = company.reps
const [admin] = company.admins
const creator = { _id: admin?._id, type: "admin", name: admin?.name }

/**
 * The name and the number make both the id and the file address, so `picture("asset", 3)` points
 * at asset-3.png. Using the same pair for two purposes would give them the same id.
 */
const picture = (name: string, index: number) => ({
  _id: objectId(name, index),
  media_type: "image",
  mime_type: "image/png",
  contentType: "image/png",
  publicUrl: `${HERE}/files/${name}-${index}.png`,
  thumbnails: [],
})

/** Files that records refer to. Uploads from phones are added here. */
const media = rows("media", [
  { ...picture("media", 0), thumbnails: [picture("fault", 0)] },
  { ...picture("media", 1), thumbnails: [picture("fault", 1)] },
  {
    media_type: "pdf",
    mime_type: "application/pdf",
    contentType: "application/pdf",
    publicUrl: `${HERE}/files/manual.pdf`,
    thumbnails: [],
  },
])

const assetTypes = rows("assetTypes", [
  { name: "Cooler", local_name: "براد", color: "#3498db" },
  { name: "Freezer", local_name: "مجمدة", color: "#8e44ad" },
  { name: "Coffee machine", local_name: "ماكينة قهوة", color: "#d35400" },
])

const contacts = rows(
  "contacts",
  ["Nadia Farah", "عمر الخطيب", "Peter Sayegh"].map((name, index) => ({
    name,
    local_name: name,
    phone1: `+962 70 002 000${index}`,
    phone2: "",
    email: `contact${index}@example.com`,
    title: "Shop manager",
    extra_info: "",
  })),
)

/**
 * Clients are made on demand and are not held in an array, so one is built here and cut down to
 * the few fields that a location embeds. Its id is derived again from the same number.
 */
const clientOf = (index: number) => {
  const { name, client_code, lat, lng } = clientSeeds.clients.make(index)
  return { _id: objectId("clients", index), name, client_code, lat, lng }
}

/**
 * Location n belongs to client n, for the numbers 0 to 9. Work orders rely on this: they take
 * client `index % 10` and the location in turn, so order 11 gets client 1 and location 1. With
 * another length here, the 10 there must change as well.
 */
const locations = rows(
  "locations",
  Array.from({ length: 10 }, (_, index) => {
    const client = clientOf(index)
    // `coordinates` follows GeoJSON, which puts the longitude before the latitude.
    return {
      name: `${client.name}, sales floor`,
      description: "",
      client,
      address: `Street ${index + 1}, Amman`,
      contacts: [turn(contacts, index)._id],
      geoPoint: { type: "Point", coordinates: [client.lng, client.lat] },
      customFields: {},
      media: [],
      media_populated: [],
      cover_photo_populated: picture("location", index),
      creator,
    }
  }),
)

/**
 * Twelve assets over ten locations, so the last two stand at locations 0 and 1, which then have
 * two each.
 */
const assets = rows(
  "assets",
  Array.from({ length: 12 }, (_, index) => {
    const type = turn(assetTypes, index)
    // The number in the name counts all assets and not those of one type: index 3 wraps around to
    // the first type and becomes "Cooler 4".
    return {
      name: `${type.name} ${index + 1}`,
      local_name: `${type.local_name} ${index + 1}`,
      description: "",
      barcode: String(7_000_000_000_000 + index),
      model: `M-${200 + index}`,
      manufacturer: "Northwind Cooling",
      year: String(2018 + (index % 6)),
      asset_types: [type._id],
      location: turn(locations, index)._id,
      media: [],
      cover_photo: picture("asset", index),
      customFields: { voltage: "230 V" },
      creator,
    }
  }),
)

const assetUnits = rows(
  "assetUnits",
  assets.slice(0, 8).map((asset, index) => ({
    name: `Compressor of ${asset.name}`,
    local_name: `ضاغط ${asset.local_name}`,
    description: "",
    serial_nu: `SN-${9000 + index}`,
    asset: asset._id,
    media: [],
    cover_photo: picture("unit", index),
    customFields: {},
    creator,
  })),
)

const workOrderCategories = rows("workOrderCategories", [
  { name: "Repair", local_name: "إصلاح", creator },
  { name: "Inspection", local_name: "فحص", creator },
])

/**
 * `as const` keeps each entry a fixed pair, so that taking it apart gives two strings that are
 * surely there.
 */
const tasks = [
  ["Cooler is too warm", "البراد دافئ جداً"],
  ["Yearly inspection", "الفحص السنوي"],
  ["Door does not close", "الباب لا يغلق"],
  ["Strange noise", "صوت غريب"],
  ["Clean the filter", "تنظيف الفلتر"],
] as const

/**
 * Start dates run from four days ago to a week ahead, and each order is due two days after its
 * start. Order 0 is therefore already past its due date, and order 4 starts today.
 */
const workOrders = rows(
  "workOrders",
  Array.from({ length: 12 }, (_, index) => {
    // There are five tasks and five statuses, both taken by the same index, so a task keeps one
    // status: "Clean the filter" is "done" in orders 4 and 9.
    const [name, local_name] = turn(tasks, index)
    // Runs from 0 to 3 and also picks the word for `priority_human`, so 2 reads "medium". The two
    // must stay in step.
    const priority = index % 4
    return {
      name,
      local_name,
      description: "Please call the shop before you come",
      status: turn(["open", "inprogress", "open", "onhold", "done"], index),
      creator,
      assigned_to: [rep?._id],
      assets: [turn(assets, index)._id],
      asset_units: index % 3 ? [] : [turn(assetUnits, index)._id],
      forms: [formSeeds.forms[1]?._id],
      workorder_categories: [turn(workOrderCategories, index)._id],
      client: objectId("clients", index % 10),
      client_location: turn(locations, index)._id,
      start_date: moment(index - 4, 9),
      due_date: moment(index - 2, 17),
      priority,
      priority_human: ["none", "low", "medium", "high"][priority],
      media: index % 3 ? [] : media.map(({ _id }) => _id),
      // Some are repeated every two weeks.
      build:
        index % 4 === 1 ? [index, index + 14, index + 28].map((days) => ({ day: dayOf(moment(days)) })) : [],
    }
  }),
)

/**
 * Requests 1 and 4 are the approved ones, and only they get a `workorder`; for the others the
 * spread of `false` adds no key. The shift by 2 is the same for the name and the order, so request
 * 1 and its work order 3 are both "Strange noise".
 */
const workRequests = rows(
  "workRequests",
  Array.from({ length: 5 }, (_, index) => ({
    name: turn(tasks, index + 2)[0],
    description: "Seen during a visit",
    status: turn(["pending", "approved", "rejected"], index),
    ...(index % 3 === 1 && { workorder: turn(workOrders, index + 2)._id }),
    creator: { _id: rep?._id, type: "rep", name: rep?.name },
    assets: [turn(assets, index + 3)._id],
    asset_units: [],
    workorder_categories: [workOrderCategories[0]?._id],
    client: objectId("clients", index),
    client_location: turn(locations, index)._id,
    priority: 1,
    priority_human: "low",
    media: [],
  })),
)

const comments = rows(
  "comments",
  workOrders.slice(0, 4).map((order, index) => ({
    document_type: "workorder",
    document_id: order._id,
    content: turn(["The part was ordered", "تم الاتصال بالعميل"], index),
    local_content: "",
    type_name: "user_message",
    time: moment(-1, 10 + index),
    color: "",
    localization: null,
    creator,
    media: [],
  })),
)

export const maintenanceSeeds = {
  media,
  assetTypes,
  contacts,
  locations,
  assets,
  assetUnits,
  workOrderCategories,
  workOrders,
  workRequests,
  comments,
}
