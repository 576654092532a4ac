import { HERE } from "../call"
import { objectId, type Row, rows, SEEDED_AT } from "../table"
import { company } from "./company"
import { moment, turn } from "./random"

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

const taxes = rows("taxes", [
  { name: "General 16%", type: "additive", rate: 0.16 },
  { name: "Reduced 4%", type: "additive", rate: 0.04 },
  { name: "Included 16%", type: "inclusive", rate: 0.16 },
  { name: "Exempt", type: "N/A", rate: 0 },
])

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
  const digits = String(590123412345 + number * 7)
  const sum = [...digits].reduce((total, digit, place) => total + Number(digit) * (place % 2 ? 3 : 1), 0)
  return digits + ((10 - (sum % 10)) % 10)
}

type Product = Row & { variants: Row[] }
const products = rows(
  "products",
  catalogue.map(([sub, name, local_name, price, sizes], index) => {
    const subCategory = subCategories[sub]
    const category = categories.find(({ _id }) => _id === subCategory?.parent_id)
    return {
      name,
      local_name,
      category,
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
      product_img: `${HERE}/files/product-${index}.png`,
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
        barcode: barcode(index + 100 * place),
        sku: `P${1000 + index}-${place + 1}`,
        default: place === 0,
        disabled: false,
        price: Math.round((price * (1 + place * 0.9)) / 50) * 50,
        position: place,
        variant_img: `${HERE}/files/product-${index}.png`,
        height: 10,
        width: 10,
        length: 10,
        weight: 1,
        createdAt: SEEDED_AT,
        updatedAt: SEEDED_AT,
      })),
    }
  }),
  // Each row above has its variants.
) as Product[]

const variants = products.flatMap((product) => product.variants.map((variant) => ({ product, variant })))

const createdby = { _id: company.admins[0]?._id, name: company.admins[0]?.name }
const priceLists = rows("priceLists", [
  { name: "Retail", createdby },
  { name: "Wholesale", createdby },
])

const priceListItems = rows(
  "priceListItems",
  priceLists.flatMap((list, place) =>
    variants.map(({ product, variant }) => ({
      pricelist_id: list._id,
      product_id: product._id,
      variant_id: variant._id,
      price: Math.round((Number(variant.price) * (place ? 0.92 : 1)) / 10) * 10,
    })),
  ),
)

/** Two main warehouses, then the van of each representative. */
const warehouses = rows("warehouses", [
  ...["Main warehouse", "Marka warehouse"].map((name) => ({ name, type: "main", rep_id: "" })),
  ...company.reps.map((rep) => ({ name: `Van of ${rep.name}`, type: "van", rep_id: rep._id })),
])

const stocked = warehouses.slice(0, 4)
const inventory = rows(
  "inventory",
  stocked.flatMap((warehouse, place) =>
    variants.map(({ product, variant }, index) => ({
      warehouse_id: warehouse._id,
      warehouse_name: warehouse.name,
      rep: warehouse.rep_id,
      product_id: product._id,
      product_name: product.name,
      product_local_name: product.local_name,
      product_sku: product.sku,
      variant_id: variant._id,
      variant_name: variant.name,
      variant_local_name: variant.local_name,
      variant_sku: variant.sku,
      listed_price: variant.price,
      // A van carries little, and is out of some things.
      qty: place < 2 ? 5000 : turn([24, 48, 12, 0, 96, 36], index),
      UpdatedAt: SEEDED_AT,
    })),
  ),
)

/** What a representative should have sold at the least, and at the most. */
const salesListItems = rows(
  "salesListItems",
  variants.slice(0, 30).map(({ product, variant }, index) => ({
    msl_id: objectId("salesLists", 0),
    product_id: product._id,
    variant_id: variant._id,
    min_qty: 1,
    max_qty: 500,
    force_min: false,
    force_max: index % 10 === 9,
  })),
)

/** `ratio` is what a promotion takes off the price; one without gives a free piece for each dozen. */
const promotions = rows(
  "promotions",
  [
    { name: "A free labneh for each dozen", local_name: "لبنة مجانية مع كل اثنتي عشرة", on: [0], ratio: 0 },
    { name: "10% off chocolate", local_name: "خصم 10% على الشوكولاتة", on: [6, 7], ratio: 0.1 },
  ].map(({ on, ...promotion }) => ({
    ...promotion,
    description: promotion.name,
    product: on.map((index) => products[index]?._id),
    expired: false,
    from: SEEDED_AT,
    to: new Date(moment(60)).toISOString(),
  })),
)

export const productSeeds = {
  categories,
  subCategories,
  products,
  taxes,
  measureUnits,
  priceLists,
  priceListItems,
  warehouses,
  inventory,
  salesListItems,
  promotions,
}
