/*
 * Makes the demo clients and the small tables they refer to. `client` turns an index into a whole
 * record: remainders of the index decide which special case a client shows, while `dice` and
 * `pick` vary its place, shop and contact. Tags, representatives, lines and job categories come
 * from `company`, and products and price lists from `./products`, so both must be built before
 * this code runs.
 */
import { HERE } from "../call"
import { objectId, rows, SEEDED_AT, type Size } from "../table"
import { company } from "./company"
import { assortment, productSeeds } from "./products"
import { dice, pick, turn } from "./random"

/** English name, Arabic name, latitude, longitude. */
export const districts = [
  ["Sweifieh", "الصويفية", 31.9606, 35.8625],
  ["Jabal Amman", "جبل عمان", 31.9515, 35.9239],
  ["Abdoun", "عبدون", 31.9489, 35.8872],
  ["Shmeisani", "الشميساني", 31.9716, 35.9025],
  ["Tla' Al-Ali", "تلاع العلي", 31.9905, 35.8645],
  ["Marka", "ماركا", 31.9772, 35.9816],
  ["Jubeiha", "الجبيهة", 32.0243, 35.8689],
  ["Al-Hashmi", "الهاشمي", 31.9713, 35.9572],
] as const

/**
 * `as const` keeps each entry a fixed pair, so that taking it apart in `client` gives two strings
 * and not values that may be undefined.
 */
const shops = [
  ["Supermarket", "سوبرماركت"],
  ["Mini Market", "ميني ماركت"],
  ["Grocery", "بقالة"],
  ["Pharmacy", "صيدلية"],
  ["Bakery", "مخبز"],
  ["Café", "مقهى"],
  ["Roastery", "محمص"],
  ["Restaurant", "مطعم"],
] as const

/**
 * Thirteen owners and eight kinds of shop give at most 104 different names, so a longer list
 * repeats some. `client_code` is what differs for each index.
 */
const owners = [
  ["Al Madina", "المدينة"],
  ["Al Noor", "النور"],
  ["Jasmine", "الياسمين"],
  ["Cedars", "الأرز"],
  ["Abu Khalil", "أبو خليل"],
  ["Petra", "البتراء"],
  ["Golden Wheat", "القمح الذهبي"],
  ["Al Salam", "السلام"],
  ["Olive Branch", "غصن الزيتون"],
  ["Um Rami", "أم رامي"],
  ["The Corner", "الزاوية"],
  ["Al Amal", "الأمل"],
  ["Good Morning", "صباح الخير"],
] as const

/**
 * A client carries one of these rows whole under `channel`, not just its id.
 */
const channels = rows("channels", [
  { name: "Modern trade", local_name: "التجارة الحديثة" },
  { name: "Traditional trade", local_name: "التجارة التقليدية" },
  { name: "Hotels and restaurants", local_name: "الفنادق والمطاعم" },
])

/**
 * Carried whole like the channel, but inside an array of one.
 */
const specialities = rows("specialities", [
  { name: "Dairy", local_name: "الألبان" },
  { name: "Sweets", local_name: "الحلويات" },
  { name: "Organic food", local_name: "الأغذية العضوية" },
  { name: "Medicines", local_name: "الأدوية" },
])

/** The company's additional fields for clients, assets and representatives. */
const customFields = rows("customFields", [
  { module: "clients", key: "opening_hours", name: "Opening hours", local_name: "ساعات العمل", type: "text" },
  { module: "clients", key: "last_refit", name: "Last refit", local_name: "آخر تجديد", type: "date" },
  { module: "clients", key: "shop_front", name: "Shop front", local_name: "واجهة المحل", type: "media" },
  {
    module: "clients",
    key: "shop_size",
    name: "Shop size",
    local_name: "حجم المحل",
    type: "custom_list",
    sources: ["Small", "Medium", "Large"].map((size, index) => ({
      source_id: objectId("shopSizes", index),
      source_name: size,
    })),
  },
  { module: "asset", key: "voltage", name: "Voltage", local_name: "الجهد", type: "text" },
  { module: "asset-unit", key: "shelf_count", name: "Shelves", local_name: "عدد الرفوف", type: "number" },
  {
    module: "rep",
    key: "driving_licence",
    name: "Driving licence",
    local_name: "رخصة القيادة",
    type: "text",
  },
  {
    module: "clients",
    key: "cooler_doors",
    name: "Cooler doors",
    local_name: "أبواب الثلاجات",
    type: "number",
  },
])

/** Must-stock lists: what should stand on the shelves of a client. */
const availabilityLists = rows(
  "availabilityLists",
  ["Dairy", "Checkout sweets"].map((name, list) => ({
    name,
    category_id: objectId("categories", list),
    shelf_share_total: 120,
    target_share: 40,
    is_active: true,
    availability_taking_method: list === 0 ? "barcode_scan" : "manual",
    products_on_by_default: list === 1,
    model_planogram_imgs: [`${HERE}/files/planogram-${list}.png`],
    // The products in place of their ids, as clients carry them.
    product_ids: assortment
      .slice(list * 6, list * 6 + 6)
      .map(({ _id, name, barcode, product_img }) => ({ _id, name, barcode, product_img })),
  })),
)

const tagsOf = (type: string) => company.tags.filter((tag) => tag.type === type)
/**
 * The area tags must stand in the same order as `districts`, since `client` uses one `place` for
 * both: place 2 gives the district Abdoun and the tag Abdoun. A district added to one list only
 * would leave its clients with a wrong or undefined tag.
 */
const [clientTags, areaTags] = [tagsOf("client"), tagsOf("area")]
const [first, second] = company.reps

/** The names of every fourth client are written in Arabic, as in a real list. */
const client = (index: number) => {
  // Needs a `dice` result from 0 up to but not including 1; at 1 the index would run past the end
  // of `districts`. With eight districts, 0.3 gives 2.4 and so place 2, whose `zip` is 11102.
  const place = Math.floor(dice(index, 1) * districts.length)
  const [district, localDistrict, latitude, longitude] = districts[place]!
  const [shop, localShop] = pick(shops, index, 2)
  const [owner, localOwner] = turn(owners, index)
  // Client 399 has no number, client 400 gets " 4" and client 512 gets " 5".
  const branch = index < 400 ? "" : ` ${Math.floor(index / 100)}`
  // Arabic puts the kind of shop before the owner, so the parts change places: "Cedars Bakery" is
  // "مخبز الأرز".
  const [name, local_name] = [`${owner} ${shop}${branch}`, `${localShop} ${localOwner}${branch}`]
  const isArabic = index % 4 === 3
  // Clients 20, 60 and 100 are chains, and the client right after each, such as 21, names it as
  // its `chain` through the id of `index - 1`. The two remainders, 20 and 21, must stay next to
  // each other.
  const isChain = index % 40 === 20
  // The remainders overlap, so some clients show many cases at once. Client 0 has both
  // availability lists, three assigned products, the lines, the second price list and cash
  // payment. Client 21 belongs to a chain, is shared by two representatives, and has the
  // additional job category, both availability lists and the lines, but no assigned products.
  return {
    name: isArabic ? local_name : name,
    local_name,
    client_code: `C${10001 + index}`,
    // The first client stands right at the centre of the district, for demonstrations.
    lat: latitude + (index ? (dice(index, 3) - 0.5) * 0.02 : 0),
    lng: longitude + (index ? (dice(index, 4) - 0.5) * 0.02 : 0),
    location_verified: index % 5 !== 4,
    last_location_update: Date.parse(SEEDED_AT),
    geofencing_radius: 350,
    formatted_address: isArabic
      ? `شارع ${1 + (index % 60)}، ${localDistrict}، عمان`
      : `Street ${1 + (index % 60)}, ${district}, Amman`,
    street: `Street ${1 + (index % 60)}`,
    city: isArabic ? "عمان" : "Amman",
    state: district,
    country: "Jordan",
    zip: String(11100 + place),
    contact_name: pick(company.reps, index, 5).name,
    contact_title: "Owner",
    phone: `+962 6 000 ${String(index % 10_000).padStart(4, "0")}`,
    cell_phone: `+962 70 001 ${String(index % 10_000).padStart(4, "0")}`,
    email: `shop${index + 1}@example.com`,
    website: "",
    comment: "",
    tax_number: String(200_000_000 + index),
    profile_pic: `${HERE}/files/shop-${index % 50}.png`,
    logo: "",
    // Every twentieth client belongs to the second representative, who shares those with jobs of their own.
    assigned_to: (index % 10 === 1 ? [first, second] : [index % 20 === 19 ? second : first]).map((rep) => ({
      _id: rep?._id,
      name: rep?.name,
    })),
    tags: [turn(clientTags, index), areaTags[place]],
    speciality: [turn(specialities, index)],
    channel: turn(channels, index),
    isChain,
    chain: index % 40 === 21 ? { _id: objectId("clients", index - 1), name: "" } : null,
    job_category: index % 10 === 1 ? [company.jobCategories[1]] : [],
    availability_msl: index % 5 > 1 ? [] : availabilityLists,
    assigned_products: index % 10 ? [] : assortment.slice(0, 3).map(({ _id }) => _id),
    lines: index % 3 ? [] : company.lines,
    sv_priceList: productSeeds.priceLists[index % 6 ? 0 : 1]?._id,
    payment_type: index % 7 ? "credit" : "cash",
    financials: { credit_limit: 500_000 + (index % 10) * 250_000 },
    paymentTerm: { due_days: turn([30, 15, 60], index) },
    enable_payment_terms_grace_period_days: false,
    payment_terms_grace_period_days: 0,
    enable_invoice_balance_limit: false,
    invoice_balance_limit: 0,
    customFields: { opening_hours: "08:00 - 23:00" },
  }
}

/**
 * `clients` is a recipe, as its number depends on the chosen size; the other tables are rows
 * already built. Links made with `objectId("clients", n)` count on the client at index n having
 * that id.
 */
export const clientSeeds = {
  clients: { count: ({ clients }: Size) => clients, make: client },
  channels,
  specialities,
  customFields,
  availabilityLists,
}
