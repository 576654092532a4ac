import type { Schema } from "../engine/types"

/** One count of a product in an audit. Numbers are kept as they were typed. */
export const productInventorySchema = {
  key: "_id",
  fields: {
    _id: "string",
    shelf_qun: "string",
    product_id: "string",
    shelf_price: "string",
    store_qun: "string",
    exp_date: "string",
    note: "string?",
    photo: "string?",
  },
} as const satisfies Schema

export const productsInventorySchema = {
  key: "_id",
  fields: {
    _id: "string",
    _inv: "ProductInventory[]",
    created_at: { type: "int?", default: 0 },
  },
} as const satisfies Schema

export const auditSchema = {
  key: "_id",
  fields: {
    _id: "string",
    product: "Product",
    inventories: "ProductInventory[]",
    created_at: "int",
    note: "string?",
  },
} as const satisfies Schema

export const itemStatusTypeSchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: "string",
    local_name: "string?",
    is_default: { type: "bool", default: false },
    disabled: { type: "bool", default: false },
    createdAt: "string?",
    updatedAt: "string?",
  },
} as const satisfies Schema

/** A must-stock list. In spite of its name, `product_ids` holds the products. */
export const availabilityMslSchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: "string",
    category_id: "string",
    shelf_share_total: { type: "int?", default: 0 },
    target_share: { type: "int?", default: 0 },
    is_active: { type: "bool?", default: false },
    availability_taking_method: "string?",
    products_on_by_default: { type: "bool?", default: false },
    product_ids: "AvailabilityMslProduct[]",
  },
} as const satisfies Schema

export const availabilityMslProductSchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: "string",
    barcode: "string?",
    product_img: "string?",
  },
} as const satisfies Schema

/** A must-stock list as it is being answered in the ongoing visit. */
export const savedAvailabilityMslSchema = {
  key: "_id",
  fields: {
    _id: "string",
    is_completed: { type: "bool?", default: false },
    name: "string",
    category_id: "string",
    shelf_share_total: { type: "int?", default: 0 },
    target_share: { type: "int?", default: 0 },
    is_active: { type: "bool?", default: false },
    products_on_by_default: { type: "bool?", default: false },
    availability_taking_method: "string?",
    product_ids: "SavedAvailabilityMslProduct[]",
  },
} as const satisfies Schema

/** `created_id` is the key, because one product can be in several lists. */
export const savedAvailabilityMslProductSchema = {
  key: "created_id",
  fields: {
    created_id: "string",
    _id: "string",
    name: "string",
    barcode: "string?",
    product_img: "string?",
    is_available: { type: "bool?", default: false },
  },
} as const satisfies Schema

/** Photos of a planogram, until they are uploaded. */
export const planoGramSchema = {
  key: "id",
  fields: {
    id: "string",
    planoGramImages: "string[]",
    // The compliance answers that were submitted with the photos, kept until the upload succeeds.
    does_comply: "bool?",
    compliance_reason: "string?",
  },
} as const satisfies Schema

export const formsSchema = {
  key: "_id",
  fields: {
    _id: "string",
    fields: "FormFields[]",
    name: "string",
    createdAt: "string",
    updatedAt: "string",
    only_in_orders: "bool?", // the representative may fill it only for work orders that ask for it
  },
} as const satisfies Schema

/** The key joins the field's key and the form's id, because different forms use the same field keys. */
export const formFieldsSchema = {
  key: "_id",
  fields: {
    _id: "string",
    key: "string",
    name: "string",
    type: "string",
    required: { type: "bool", default: false },
    options: "string?[]",
  },
} as const satisfies Schema
