/*
 * Makes clients, products, prices and work orders from nothing but an index, as input for
 * benchmarks. Ids, references and flags are computed from the index, so records made apart still
 * point to each other. Names and other texts come from one shared generator, so they depend on the
 * order of the calls: making client 5 twice gives the same id but new texts. The lists of tags,
 * people and categories are made once, when the module loads, and the records refer to them.
 */
import type { ValuesOf } from "../app/database/engine/types"

// Records of a company with 50,000 clients, in the form in which they are stored: the same in each run, in
// two languages.
const words =
  "Al Noor Market Amman Irbid Zarqa Grocery Super Pharmacy Valley Star City Corner Royal مركز النور سوق المدينة".split(
    " ",
  )
/**
 * The place in the sequence of texts. Another seed, or one more call anywhere, changes all texts
 * that come after it.
 */
let state = 7
const random = (below: number) => {
  // The first step goes from 7 to 1282168116. Without its low eight bits that is 5008469, which
  // leaves 5 when divided by the 18 words, so the first word is "Zarqa".
  state = (state * 1103515245 + 12345) % 2147483648
  // The low bits of such a generator repeat after a few steps, so they are dropped. The state
  // stays below 2 to the power of 31, so the shift can't make it negative.
  return (state >> 8) % below
}
const text = (length: number) => Array.from({ length }, () => words[random(words.length)]).join(" ")
/**
 * A kind of two hexadecimal digits gives an id of 24: kind "c1" with index 255 begins with "c1"
 * and ends in "ff". Records of different kinds can have the same index without sharing an id.
 */
const id = (kind: string, index: number) => kind + index.toString(16).padStart(22, "0")
const some = <Item>(count: number, make: (index: number) => Item) =>
  Array.from({ length: count }, (_, index) => make(index))
/**
 * Starts again at the front when the place is past the end: place 65 of 60 tags is tag 5. The list
 * must not be empty, nor the place negative, as the type hides that nothing would be found.
 */
const pick = <Item>(items: readonly Item[], place: number) => items[place % items.length]!

const tags = some(60, (index) => ({
  _id: id("7a", index),
  tag: text(2),
  type: index % 3 ? "client" : "area",
}))
const people = some(40, (index) => ({ _id: id("9e", index), name: text(2) }))
const jobCategories = some(12, (index) => ({
  _id: id("b0", index),
  en_name: text(2),
  jobs: some(5, (order) => ({
    _id: id("b1", index * 5 + order),
    description: text(3),
    is_required: true,
    order,
    type: order,
  })),
}))

/**
 * The tags, people and job categories are the shared objects themselves, so changing one changes
 * it for every client that has it; `pages` makes copies. Picks can coincide: client 0 has tag 0
 * three times. Client 100 is disabled, and has both a comment and job category 4, as 100 is a
 * multiple of 50, 5 and 4.
 */
export const client = (index: number): ValuesOf<"Client"> => ({
  client_id: id("c1", index),
  name: text(3),
  description: "",
  latitude: 31.9 + index / 1e5,
  longitude: 35.9 - index / 1e5,
  tags: [pick(tags, index), pick(tags, index * 11), pick(tags, index * 17)],
  specialities: [],
  disabled: index % 50 === 0,
  formatted_address: text(5),
  location_verified: true,
  assigned_to: [pick(people, index), pick(people, index * 7)],
  profile_pic: "",
  logo: "",
  website: "",
  email: `c${index}@example.com`,
  payment_type: "credit",
  comment: index % 5 ? "" : text(4),
  status: "",
  job_category: index % 4 ? [] : [pick(jobCategories, index)],
  lines: [],
  availability_msl: [],
  cell_phone: `+9627${10000000 + index * 37}`,
  city: pick(words, index),
  client_code: `C-${index}`,
  contact_name: text(2),
  contact_title: "Owner",
  country: "Jordan",
  phone: `06${5000000 + index * 13}`,
  state: "",
  zip: String(11000 + (index % 900)),
  created_at: "2024-01-02T10:00:00.000Z",
  updated_at: "2024-03-02T10:00:00.000Z",
  last_location_update: null,
  assigned_products: [id("e0", index % 100), id("e0", (index * 3) % 100)],
  sv_priceList: id("d1", index % 9),
  financials: { id: id("c1", index), creditLimit: 500000 },
  tax_number: `T${index * 31}`,
  paymentTerm: 30,
  toBeDeleted: false,
  enable_payment_terms_grace_period_days: false,
  enable_invoice_balance_limit: false,
  payment_terms_grace_period_days: 0,
  invoice_balance_limit: 0,
})

const dates = { createdAt: "1704189600000", updatedAt: "1709373600000" }
const categories = some(15, (index) => ({ _id: id("ca", index), name: text(2), position: index }))
/**
 * Sub-category 17 belongs to category 2. As 60 is a multiple of 15, a product's sub-category
 * always lies in the product's own category: product 77 has sub-category 17 and category 2. Other
 * lengths for these lists must keep that.
 */
const subCategories = some(60, (index) => ({
  _id: id("cb", index),
  name: text(2),
  parent_id: id("ca", index % 15),
  ...dates,
}))

/**
 * Product 3 has variants 6 and 7, so variant numbers run on from one product to the next without
 * gaps.
 */
export const product = (index: number): ValuesOf<"Product"> => ({
  _id: id("e0", index),
  name: text(4),
  local_name: text(4),
  barcode: String(6250000000000 + index),
  position: index,
  description: text(8),
  product_img: "",
  sku: `SKU-${index}`,
  category: pick(categories, index),
  sub_category: [pick(subCategories, index)],
  sv_tax: id("fa", index % 4),
  sv_measureUnit: id("fb", index % 6),
  active: true,
  measureunit_family: [id("fb", index % 6), id("fb", 7)],
  variants: some(2, (place) => ({
    _id: id("e1", index * 2 + place),
    uuid: id("e2", index * 2 + place),
    name: text(2),
    local_name: text(2),
    barcode: String(6260000000000 + index * 2 + place),
    default: place === 0,
    disabled: false,
    position: place,
    price: 1000 + index,
    product: id("e0", index),
    sku: `SKU-${index}-${place}`,
    ...dates,
  })),
  ...dates,
})

/**
 * Points to 20,000 products, 40,000 variants and 9 price lists, whether or not those records were
 * made. As 9 and 40,000 have no common divisor, a variant comes back in the same list only after
 * 360,000 items.
 */
export const priceListItem = (index: number): ValuesOf<"PricesListItem"> => ({
  _id: id("d2", index),
  product_id: id("e0", index % 20000),
  variant_id: id("e1", index % 40000),
  pricelist_id: id("d1", index % 9),
  price: 500 + (index % 7000),
  disabled: false,
  ...dates,
})

/** Pages of records as parsed from answers: no two records share an object. */
export const pages = <Item>(count: number, make: (index: number) => Item) =>
  some(count, (page): Item[] => JSON.parse(JSON.stringify(some(500, (place) => make(page * 500 + place)))))

/**
 * The id follows from the index alone, so the cover, the thumbnail and the media of one work order
 * all have the same one.
 */
const picture = (index: number) => ({
  _id: id("ee", index),
  mime_type: "image/png",
  publicUrl: `https://media.example/${id("ee", index)}.png`,
})

/** Holds its whole client, as in answers of the back office. */
export const workOrder = (index: number) => ({
  _id: id("a0", index),
  name: text(3),
  local_name: text(3),
  description: text(8),
  status: pick(["open", "done", "inprogress", "onhold"], index),
  creator: pick(people, index),
  assigned_to: [pick(people, index)],
  client: client(index),
  client_location: id("a1", index % 3000),
  due_date: Date.now() + ((index % 365) - 200) * 86_400_000,
  start_date: 0,
  priority_human: pick(["none", "low", "medium", "high"], index),
  priority: index % 4,
  build: index % 10 ? [] : ["2025-03-09", "2025-04-09", "2025-05-09"],
  cover_photo: { ...picture(index), thumbnail: picture(index) },
  media: [picture(index)],
  createdAt: "2024-03-02T10:00:00.000Z",
  updatedAt: new Date(1_709_000_000_000 + ((index * 7919) % 10_000) * 60_000).toISOString(),
  disabled: index % 50 === 0,
})
