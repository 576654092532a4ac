import { objectId, rows } from "../table"
import { assortment } from "./products"
import { moment } from "./random"

const field = (key: string, name: string, type: string, more = {}) => ({
  key,
  name,
  type,
  required: false,
  ...more,
})

const forms = rows("forms", [
  {
    name: "Customer satisfaction",
    reps: [],
    fields: [
      field("mood", "How happy is the customer?", "list", {
        options: ["Very", "Fairly", "Not at all"],
        required: true,
      }),
      field("wishes", "What is missing?", "multi_select", {
        options: ["Discounts", "Fresh goods", "Faster delivery"],
      }),
      field("remark", "Anything else?", "text"),
    ],
  },
  {
    name: "فحص الثلاجة",
    reps: [],
    fields: [
      field("temperature", "درجة الحرارة", "number", { required: true }),
      field("clean", "هل الثلاجة نظيفة؟", "boolean"),
      field("photo", "صورة الثلاجة", "photo"),
    ],
  },
  {
    name: "Everything a form can ask",
    reps: [],
    fields: [
      field("text", "A text", "text"),
      field("number", "A number", "number"),
      field("list", "One of a list", "list", { options: ["One", "Two", "Three"] }),
      field("multi_select", "Several of a list", "multi_select", { options: ["Red", "Green", "Blue"] }),
      field("date", "A date", "date"),
      field("boolean", "Yes or no", "boolean"),
      field("photo", "A photo", "photo"),
      field("signature", "A signature", "signature"),
      field("product_barcode_scan", "The barcode of a product", "product_barcode_scan"),
      field("barcode_scan", "Any barcode", "barcode_scan"),
    ],
  },
])

const itemStatusTypes = rows("itemStatusTypes", [
  { name: "On the shelf", local_name: "على الرف", is_default: true },
  { name: "Out of stock", local_name: "نفد من المخزون", is_default: false },
  { name: "Near expiry", local_name: "قريب الانتهاء", is_default: false },
])

const groups = ["Upper shelves", "Lower shelves"].map((name, index) => ({
  _id: objectId("storeCheckGroups", index),
  name,
  local_name: ["الرفوف العليا", "الرفوف السفلى"][index],
}))

const check = (index: number, type: string, name: string, more = {}) => ({
  _id: objectId("storeCheckFields", index),
  type,
  name,
  description: "",
  isArray: false,
  isRequired: false,
  readOnly: false,
  hidden: false,
  invisible: false,
  show_previous_result: false,
  display_on_home_screen: false,
  sources: [],
  ...more,
})

/** What is checked on each product: one template goes group by group, the other asks for several entries. */
const storeChecks = rows(
  "storeChecks",
  [
    {
      name: "Cooler check",
      local_name: "فحص البراد",
      description: "Each dairy product in the cooler",
      local_description: "كل منتج ألبان في البراد",
      groups,
      entries: [
        {
          _id: objectId("storeCheckEntries", 0),
          repeatable: false,
          source: "product",
          grouping: "group",
          require_all_source_elements: false,
          fields: [
            check(0, "Boolean", "On the shelf?", {
              display_on_home_screen: true,
              show_previous_result: true,
            }),
            check(1, "Number", "Facings", {
              visibility: {
                operator: "and",
                conditions: [{ field_id: objectId("storeCheckFields", 0), operator: "eq", value: [true] }],
              },
            }),
            check(2, "Media", "Photo", { isArray: true }),
          ],
        },
      ],
    },
    {
      name: "Price survey",
      local_name: "مسح الأسعار",
      description: "",
      local_description: "",
      groups: [],
      entries: [
        {
          _id: objectId("storeCheckEntries", 1),
          repeatable: true,
          source: "product",
          grouping: "",
          require_all_source_elements: false,
          fields: [
            check(10, "Heading", "What the shop asks for"),
            check(11, "Number", "Price", { isRequired: true }),
            check(12, "List", "Whose product?", {
              sources: ["Ours", "Competitor"].map((source_name, index) => ({
                source_id: objectId("owners", index),
                source_name,
                photo: "",
              })),
            }),
            check(13, "Date", "Seen on"),
            check(14, "Separator", ""),
            check(15, "Text", "Remark"),
          ],
        },
      ],
    },
  ].map((template, place) => ({
    ...template,
    sources: assortment.slice(place * 6, place * 6 + 6).map((product, index) => ({
      _id: product._id,
      source_id: product._id,
      source_name: product.name,
      source_local_name: product.local_name,
      photo: product.product_img,
      groups: place ? [] : [groups[index % 2]?._id],
      presets: [],
      previous_results: place
        ? []
        : [{ field: objectId("storeCheckFields", 0), result: [index % 3 > 0], time: moment(-7, 10) }],
    })),
  })),
)

export const formSeeds = { forms, formResults: [], itemStatusTypes, storeChecks }
