/*
 * Makes the goods of a company and what hangs on them: categories, taxes, units, price lists,
 * warehouses, stock and promotions. Short tables are built at once, but products and the tables
 * with a row per variant are given as `count` and `make`, which compute a row from its number when
 * asked, so their length can follow the size of the company. `product` is the source for all of
 * them: it wraps around the catalogue and adds a brand on each further round. `variant` turns a
 * running number into a product and a size, and `perVariant` combines that with price lists or
 * warehouses.
 */
import { HERE } from "../call"
import type { Json } from "../json"
import { objectId, type Row, rows, SEEDED_AT, type Size } from "../table"
import { company } from "./company"
import { moment, turn } from "./random"

/**
 * Sub-categories name their parent by its position in this list, so insert new categories at the
 * end.
 */
const categories = rows(
  "categories",
  [
    ["Dairy", "الألبان"],
    ["Sweets", "الحلويات"],
    ["Drinks", "المشروبات"],
    ["Pantry", "المؤونة"],
    ["Cleaning", "التنظيف"],
  ].map(([name, local_name], position) => ({ name, local_name, position })),
)

/**
 * The number is the position of the parent category: "Oils" has 3, which is "Pantry". `Number()`
 * is there for the type, since the mixed pairs are inferred as string or number.
 */
const subCategories = rows(
  "subCategories",
  [
    ["Spreads", 0],
    ["Fresh milk", 0],
    ["Chocolate", 1],
    ["Biscuits", 1],
    ["Cold drinks", 2],
    ["Tea and coffee", 2],
    ["Grains", 3],
    ["Oils", 3],
    ["Kitchen", 4],
    ["Laundry", 4],
  ].map(([name, parent]) => ({ name, parent_id: categories[Number(parent)]?._id })),
)

/**
 * Products refer to the first two by position: sub-category 6, the grains, takes the reduced tax
 * and the rest take the general one. `rate` is a fraction, so 0.16 means 16%.
 */
const taxes = rows("taxes", [
  { name: "General 16%", type: "additive", rate: 0.16 },
  { name: "Reduced 4%", type: "additive", rate: 0.04 },
  { name: "Included 16%", type: "inclusive", rate: 0.16 },
  { name: "Exempt", type: "N/A", rate: 0 },
])

/**
 * The parent id is derived with `objectId` because the constant can't be read while it is still
 * being built. Both factors count pieces: a carton is 48 pieces, not 48 boxes.
 */
const measureUnits = rows("measureUnits", [
  { name: "Piece", parent: "", factor: 1 },
  { name: "Box", parent: objectId("measureUnits", 0), factor: 12 },
  { name: "Carton", parent: objectId("measureUnits", 0), factor: 48 },
])

/** Sub-category, English name, Arabic name, price in thousandths, sizes. */
const catalogue: [number, string, string, number, string[]][] = [
  [0, "Labneh", "لبنة", 1250, ["250 g", "500 g", "1 kg"]],
  [0, "White cheese", "جبنة بيضاء", 2400, ["400 g", "900 g"]],
  [0, "Butter", "زبدة", 1800, ["200 g"]],
  [1, "Fresh milk", "حليب طازج", 950, ["1 l", "2 l"]],
  [1, "Yoghurt", "لبن", 600, ["500 g", "1 kg"]],
  [1, "Ayran", "عيران", 350, ["250 ml"]],
  [2, "Milk chocolate", "شوكولاتة بالحليب", 750, ["50 g", "100 g"]],
  [2, "Dark chocolate", "شوكولاتة داكنة", 900, ["100 g"]],
  [2, "Hazelnut bar", "لوح البندق", 500, ["40 g"]],
  [3, "Date biscuits", "معمول بالتمر", 1600, ["12 pieces", "24 pieces"]],
  [3, "Sesame crackers", "برازق", 1900, ["300 g"]],
  [3, "Wafers", "ويفر", 300, ["45 g"]],
  [4, "Orange juice", "عصير برتقال", 1100, ["1 l"]],
  [4, "Lemon and mint", "ليمون ونعنع", 650, ["330 ml", "1 l"]],
  [4, "Spring water", "مياه معدنية", 250, ["500 ml", "1.5 l"]],
  [5, "Black tea", "شاي أسود", 2200, ["100 bags"]],
  [5, "Arabic coffee", "قهوة عربية", 3400, ["250 g", "500 g"]],
  [5, "Sage tea", "شاي بالميرمية", 1700, ["25 bags"]],
  [6, "Basmati rice", "أرز بسمتي", 4200, ["2 kg", "5 kg"]],
  [6, "Freekeh", "فريكة", 2600, ["900 g"]],
  [6, "Red lentils", "عدس أحمر", 1300, ["900 g"]],
  [7, "Olive oil", "زيت زيتون", 7500, ["750 ml", "3 l"]],
  [7, "Sunflower oil", "زيت دوار الشمس", 3100, ["1.8 l"]],
  [7, "Tahini", "طحينة", 2900, ["400 g", "800 g"]],
  [8, "Dish soap", "سائل جلي", 1450, ["750 ml", "1.5 l"]],
  [8, "Sponge", "إسفنجة", 400, ["3 pieces"]],
  [9, "Washing powder", "مسحوق غسيل", 5600, ["2.5 kg"]],
  [9, "Fabric softener", "منعم أقمشة", 2700, ["1 l"]],
]

/** Thirteen digits whose last one is right, as a scanner checks it. */
const barcode = (number: number) => {
  // The sum must stay at twelve digits, since the check digit comes thirteenth. Steps of 7 keep
  // the codes of different numbers apart.
  const digits = String(590123412345 + number * 7)
  // Weights alternate 1, 3, 1, 3 from the left, as EAN-13 wants. For number 0 the digits
  // 590123412345 give 17 + 3 * 22 = 83.
  const sum = [...digits].reduce((total, digit, place) => total + Number(digit) * (place % 2 ? 3 : 1), 0)
  // Appends text, it doesn't add. A sum of 83 gives 10 - 3 = 7, so the code is 5901234123457. The
  // outer remainder turns a 10 into 0 when the sum ends in 0; without it the code would have
  // fourteen digits.
  return digits + ((10 - (sum % 10)) % 10)
}

/** Brands for a company with more products than the catalogue above: each sells the whole catalogue again. */
const makers = [
  ["Green Valley", "الوادي الأخضر"],
  ["Sunrise", "الشروق"],
  ["Old Mill", "الطاحونة"],
  ["Silver Spring", "النبع الفضي"],
  ["Cedar", "الأرز"],
  ["Harbour", "الميناء"],
  ["Two Brothers", "الأخوان"],
  ["Desert Rose", "وردة الصحراء"],
] as const

/**
 * Returns the endings for the English and the Arabic name, each with its leading space, so that
 * they can be appended directly. The first 28 products are the plain catalogue and get empty
 * endings.
 */
const makerOf = (index: number) => {
  const edition = Math.floor(index / catalogue.length)
  if (!edition) return ["", ""]
  // Once all eight brands are used, a number keeps the names distinct: product 252 is in edition
  // 9, which gives series 1 and the ending " Green Valley 2".
  const series = Math.floor((edition - 1) / makers.length)
  return turn(makers, edition - 1).map((name) => ` ${name}${series ? ` ${series + 1}` : ""}`)
}

/**
 * Depends on nothing but the index and the constants above, so a row can be made again at any time
 * with the same ids, names and prices. Other tables rely on that when they rebuild a product to
 * copy its fields.
 */
const product = (index: number) => {
  const [sub, plainName, plainLocalName, price, sizes] = turn(catalogue, index)
  const [maker, localMaker] = makerOf(index)
  const [name, local_name] = [plainName + maker, plainLocalName + localMaker]
  const subCategory = subCategories[sub]
  // Uses the position in the catalogue, so the same article shares one picture across all brands.
  const picture = `${HERE}/files/product-${index % catalogue.length}.png`
  // Variant ids reserve four numbers per product, so product 1 starts at 4. A fifth size would
  // take the first id of the next product. Each further size adds 90% of the base price, rounded
  // to 50 thousandths: fresh milk at 950 gives 950 * 1.9 = 1805 for two litres, which becomes
  // 1800. Barcodes of further sizes are moved on by a million to stay clear of those of other
  // products.
  return {
    name,
    local_name,
    category: categories.find(({ _id }) => _id === subCategory?.parent_id),
    sub_category: [subCategory],
    description: `${name}, fresh from our store`,
    html_description: `<p><b>${name}</b><br>${local_name}</p>`,
    barcode: barcode(index),
    sku: `P${1000 + index}`,
    position: index,
    active: true,
    sv_tax: taxes[sub === 6 ? 1 : 0]?._id,
    sv_measureUnit: measureUnits[0]?._id,
    measureunit_family: { name: "Pieces", measureunits: measureUnits.map(({ _id }) => _id) },
    product_img: picture,
    assigned_media:
      index % 7
        ? []
        : [
            {
              _id: objectId("productFiles", index),
              name: `${name}.pdf`,
              caption: `All about ${name.toLowerCase()}`,
              url: `${HERE}/files/leaflet-${index}.pdf`,
              type: "pdf",
            },
            {
              _id: objectId("productFiles", 100_000 + index),
              name: `${name} on the shelf`,
              // Real addresses can have an ending in capitals, and a query behind it.
              url: `${HERE}/files/shelf-${index}.PNG?size=large`,
              type: "image",
            },
          ],
    frozen_pre_sales: false,
    frozen_sales: false,
    line: company.lines[sub < 8 ? 0 : 1]?._id,
    variants: sizes.map((size, place) => ({
      _id: objectId("variants", index * 4 + place),
      uuid: `10000000-0000-4000-8000-${String(index * 4 + place).padStart(12, "0")}`,
      product: objectId("products", index),
      name: size,
      local_name: size,
      barcode: barcode(index + 1_000_000 * place),
      sku: `P${1000 + index}-${place + 1}`,
      default: place === 0,
      disabled: false,
      price: Math.round((price * (1 + place * 0.9)) / 50) * 50,
      position: place,
      variant_img: picture,
      height: 10,
      width: 10,
      length: 10,
      weight: 1,
      createdAt: SEEDED_AT,
      updatedAt: SEEDED_AT,
    })),
  }
}

type Product = Row & ReturnType<typeof product>
/** What every company sells. Other seeds take their examples from here. */
export const assortment = rows(
  "products",
  catalogue.map((_, index) => product(index)),
  // `rows` adds the common fields; its type doesn't say that those of the product stay.
) as Product[]

/** The product and the size of each variant in the catalogue above. */
const sizesInCatalogue = catalogue.flatMap(([, , , , sizes], index) =>
  sizes.map((_, place) => ({ index, place })),
)
/**
 * Counts whole rounds of the catalogue and then the sizes of the products begun in the next one.
 * One round has 42 variants, so 30 products give 42 + 5 = 47.
 */
const variantCount = (products: number) => {
  const [editions, rest] = [Math.floor(products / catalogue.length), products % catalogue.length]
  return editions * sizesInCatalogue.length + sizesInCatalogue.filter(({ index }) => index < rest).length
}
/**
 * Finds the variant with a running number, in the same order in which `variantCount` counts.
 * Number 45 is in edition 1 at entry 3, the first size of "White cheese", so it builds product 28
 * + 1 = 29.
 */
const variant = (number: number) => {
  const edition = Math.floor(number / sizesInCatalogue.length)
  const { index, place } = turn(sizesInCatalogue, number)
  const made = product(edition * catalogue.length + index)
  return { product: made, variant: made.variants[place]! }
}

/** A table with a row for each variant, as often as there are `groups`. */
const perVariant = <Group>(
  groups: readonly Group[],
  make: (found: ReturnType<typeof variant>, group: Group, number: number, place: number) => Json,
) => ({
  count: ({ products }: Size) => groups.length * variantCount(products),
  make: (index: number) => {
    // The group changes fastest: with five price lists, row 7 is variant 1 in list 2. Adding a
    // group therefore shifts which variant a row number stands for.
    const [number, place] = [Math.floor(index / groups.length), index % groups.length]
    return make(variant(number), groups[place]!, number, place)
  },
})

const createdby = { _id: company.admins[0]?._id, name: company.admins[0]?.name }
/** What part of a variant's own price each kind of client pays. */
const parts = { Retail: 1, Wholesale: 0.92, Restaurants: 0.95, Schools: 0.9, Staff: 0.85 }
/**
 * The names are the keys of `parts`, and the items look their share up by that name. Renaming a
 * list anywhere but in `parts` would make its prices NaN.
 */
const priceLists = rows(
  "priceLists",
  Object.keys(parts).map((name) => ({ name, createdby })),
)

/**
 * Rounds to 10 thousandths: fresh milk at 950 costs wholesale clients 950 * 0.92 = 874, which
 * becomes 870.
 */
const priceListItems = perVariant(priceLists, ({ variant }, list) => ({
  pricelist_id: list._id,
  product_id: variant.product,
  variant_id: variant._id,
  price: Math.round((variant.price * parts[list.name as keyof typeof parts]) / 10) * 10,
}))

/** Two main warehouses, then the van of each representative. */
const warehouses = rows("warehouses", [
  ...["Main warehouse", "Marka warehouse"].map((name) => ({ name, type: "main", rep_id: "" })),
  ...company.reps.map((rep) => ({ name: `Van of ${rep.name}`, type: "van", rep_id: rep._id })),
])

/**
 * Covers the two main warehouses and at most two vans; `place < 2` relies on the main ones coming
 * first. The quantity in a van goes by the variant number, so both vans are out of the same
 * things, such as variants 3 and 9.
 */
const inventory = perVariant(warehouses.slice(0, 4), ({ product, variant }, warehouse, number, place) => ({
  warehouse_id: warehouse._id,
  warehouse_name: warehouse.name,
  rep: warehouse.rep_id,
  product_id: variant.product,
  product_name: product.name,
  product_local_name: product.local_name,
  product_sku: product.sku,
  variant_id: variant._id,
  variant_name: variant.name,
  variant_local_name: variant.local_name,
  variant_sku: variant.sku,
  listed_price: variant.price,
  // A van carries little, and is out of some things.
  qty: place < 2 ? 5000 : turn([24, 48, 12, 0, 96, 36], number),
  UpdatedAt: SEEDED_AT,
}))

/** How much of each variant a representative should sell. The last 13 variants aren't on the list. */
const salesListItems = {
  // With the 28 products of the catalogue this is 42 - 13 = 29 rows.
  count: ({ products }: Size) => variantCount(products) - 13,
  make: (index: number) => ({
    msl_id: objectId("salesLists", 0),
    product_id: variant(index).variant.product,
    variant_id: variant(index).variant._id,
    min_qty: 1,
    max_qty: 500,
    force_min: false,
    force_max: index % 10 === 9,
  }),
}

/** `ratio` is what a promotion takes off the price; one without gives a free piece for each dozen. */
const promotions = rows(
  "promotions",
  [
    { name: "A free labneh for each dozen", local_name: "لبنة مجانية مع كل اثنتي عشرة", on: [0], ratio: 0 },
    { name: "10% off chocolate", local_name: "خصم 10% على الشوكولاتة", on: [6, 7], ratio: 0.1 },
  ].map(({ on, ...promotion }) => ({
    ...promotion,
    description: promotion.name,
    product: on.map((index) => assortment[index]?._id),
    expired: false,
    from: SEEDED_AT,
    to: new Date(moment(60)).toISOString(),
  })),
)

/**
 * `products` uses the function itself and not `assortment`, which stops after one round of the
 * catalogue. Both make a product from the same index, so ids taken from `assortment` match rows of
 * this table.
 */
export const productSeeds = {
  categories,
  subCategories,
  products: { count: ({ products }: Size) => products, make: product },
  taxes,
  measureUnits,
  priceLists,
  priceListItems,
  warehouses,
  inventory,
  salesListItems,
  promotions,
}
