/*
 * Builds the first rows for questionnaires, for item statuses and for the checks that are done
 * product by product on a shelf. The small helpers fill in defaults, and their results are nested
 * in literal templates. The last step then gives each check template its own slice of six products
 * from the assortment: place 0 takes products 0 to 5, place 3 takes 18 to 23. Records point at
 * each other by calling `objectId` again with the same table name and number, so both sides of a
 * link must use the same pair. The previous results and the picture are tied to a template by its
 * position in the list.
 */
import { objectId, rows } from "../table"
import { assortment } from "./products"
import { moment } from "./random"

/**
 * Spreads `more` last, so a caller's value wins over the default: the "mood" field passes
 * `required: true` and replaces the `false` set here, while "remark" passes nothing and stays
 * optional. Keys such as `options` exist on a field only when they are passed.
 */
const field = (key: string, name: string, type: string, more = {}) => ({
  key,
  name,
  type,
  required: false,
  ...more,
})

/**
 * The order counts, because each seeded work order in maintenance.ts takes `forms[1]`, the
 * refrigerator form. A form put in front of it would silently change what those orders ask for.
 * The third form has a field of each type that the other two use, and its keys equal their types,
 * so a new field type belongs there as well.
 */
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

/**
 * One row has `is_default: true` and the others say `false` explicitly. Keep it at one when adding
 * a status, so that the default stays unambiguous.
 */
const itemStatusTypes = rows("itemStatusTypes", [
  { name: "On the shelf", local_name: "على الرف", is_default: true },
  { name: "Out of stock", local_name: "نفد من المخزون", is_default: false },
  { name: "Near expiry", local_name: "قريب الانتهاء", is_default: false },
])

/**
 * These are nested in templates and are not rows of a table, so they make their own ids. The
 * Arabic name is found by the same index, so a third name needs a third Arabic one or its
 * `local_name` is undefined. Products are dealt out with `index % 2`: the first goes to the upper
 * shelves, the second to the lower, the third to the upper again. That 2 has to grow with this
 * list, and a template with an empty `groups` gives its products none.
 */
const groups = ["Upper shelves", "Lower shelves"].map((name, index) => ({
  _id: objectId("storeCheckGroups", index),
  name,
  local_name: ["الرفوف العليا", "الرفوف السفلى"][index],
}))

/**
 * Here `index` is the number behind the id, not the position in the entry. The four templates
 * share one id space, so they number their fields in separate tens: 0 to 2, 10 to 15, 20 to 24 and
 * 30. Other places repeat these numbers: the visibility conditions name 0 and 20, `former` names 0
 * and 22, and `picture` names 24. Renumbering a field means changing those too. As `more` is
 * spread last, it can override each default.
 */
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

/** The previous results, by the template's index. */
const former: Readonly<Record<number, { field: number; results: unknown[] }[]>> = {
  0: [{ field: 0, results: [false, true, true] }],
  2: [{ field: 22, results: ["1.25", "0.95"] }],
}

/** The picture of how a product should look on the shelf. */
const picture = ({ product_img }: (typeof assortment)[number], index: number) => ({
  _id: objectId("storeCheckPresets", index),
  field: objectId("storeCheckFields", 24),
  template: objectId("storeChecks", 2),
  type: "Image",
  isArray: true,
  value: [product_img],
})

/**
 * What is checked on each product: two templates go group by group, one asks for several entries, and the last wants an
 * answer for each product.
 */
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
    {
      name: "Promotion check",
      local_name: "فحص العروض",
      description: "Does the shop show the promotion as agreed?",
      local_description: "هل يعرض المتجر العرض الترويجي كما اتُّفق عليه؟",
      groups,
      entries: [
        {
          _id: objectId("storeCheckEntries", 2),
          repeatable: true,
          source: "product",
          grouping: "group",
          require_all_source_elements: false,
          fields: [
            check(20, "Boolean", "On display?", {
              description: "Only what stands apart from the ordinary shelf is a display",
            }),
            check(21, "String", "Why not?", {
              isRequired: true,
              visibility: {
                operator: "and",
                conditions: [{ field_id: objectId("storeCheckFields", 20), operator: "eq", value: [false] }],
              },
            }),
            check(22, "Number", "Price", { show_previous_result: true }),
            check(23, "Media", "Photos", { isArray: true }),
            check(24, "Image", "As agreed"),
          ],
        },
      ],
    },
    {
      name: "Shelf labels",
      local_name: "ملصقات الأسعار",
      description: "",
      local_description: "",
      groups: [],
      entries: [
        {
          _id: objectId("storeCheckEntries", 3),
          repeatable: false,
          source: "product",
          grouping: "",
          require_all_source_elements: true,
          fields: [check(30, "Boolean", "Is the price readable?", { display_on_home_screen: true })],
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
      groups: template.groups.length ? [groups[index % 2]?._id] : [],
      presets: place === 2 ? [picture(product, index)] : [],
      previous_results: (former[place] ?? []).map(({ field, results }) => ({
        field: objectId("storeCheckFields", field),
        result: [results[index % results.length]],
        time: moment(-7, 10),
      })),
    })),
  })),
)

/**
 * `formResults` starts empty but keeps its key, so that the table exists in the merged `seeds`.
 * That merge spreads the groups one after another, so a key that is also used in a later group
 * would be replaced there without an error.
 */
export const formSeeds = { forms, formResults: [], itemStatusTypes, storeChecks }
