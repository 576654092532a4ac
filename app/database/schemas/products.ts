import type { Schema } from "../engine/types"

// Prices are whole thousandths of the currency unit, also where the field is a double.

export const productSchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: "string",
    createdAt: "string",
    updatedAt: "string",
    barcode: { type: "string?", default: "" },
    position: { type: "int", default: 0 },
    description: { type: "string?", default: "" },
    product_img: "string?",
    sku: { type: "string?", default: "" },
    category: "ProductCategory",
    sv_tax: "string?",
    sv_measureUnit: { type: "string?", default: "" },
    active: "bool",
    local_name: { type: "string?", default: "" },
    sub_category: "ProductSubCategory[]",
    assigned_media: "MediaMeta[]",
    html_description: "string?",
    measureunit_family: "string?[]",
    frozen_pre_sales: { type: "bool", default: false },
    frozen_sales: { type: "bool", default: false },
    variants: "ProductVariant[]",
  },
} as const satisfies Schema

export const productsSchema = {
  key: "id",
  fields: {
    id: "string",
    products: "Product[]",
  },
} as const satisfies Schema

export const productVariantSchema = {
  key: "_id",
  fields: {
    _id: "string",
    uuid: "string?",
    name: "string",
    local_name: "string?",
    barcode: "string?",
    default: "bool",
    disabled: "bool",
    height: "double?",
    length: "double?",
    position: "int?",
    price: "double",
    product: "string",
    sku: "string?",
    variant_img: "string?",
    weight: "double?",
    width: "double?",
    createdAt: "string?",
    updatedAt: "string?",
  },
} as const satisfies Schema

export const productVariantsSchema = {
  key: "id",
  fields: {
    id: "string",
    productVariants: "ProductVariant[]",
  },
} as const satisfies Schema

export const categorySchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: "string",
    position: "int?",
  },
} as const satisfies Schema

export const subCategorySchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: "string",
    parent_id: "string",
    createdAt: "string",
    updatedAt: "string",
  },
} as const satisfies Schema

/** A file of a product, and its copy on the phone. */
export const mediaMetaSchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: "string?",
    caption: "string?",
    url: "string?",
    downloaded: "bool?",
    clicked: { type: "int", default: 0 },
    path: "string?",
  },
} as const satisfies Schema

export const productLineSchema = {
  key: "_id",
  fields: {
    _id: "string",
    disabled: { type: "bool", default: false },
    name: "string",
    local_name: "string?",
    createdAt: "string",
    updatedAt: "string",
  },
} as const satisfies Schema

/** A rule of a must-stock list for one variant. */
export const mslSaleSchema = {
  key: "_id",
  fields: {
    _id: "string",
    min_qty: "int?",
    max_qty: "int?",
    force_min: "bool?",
    force_max: "bool?",
    msl_id: "string?",
    product_id: "string?",
    disabled: { type: "bool?", default: false },
    variant_id: "string",
    updatedAt: "string?",
    createdAt: "string?",
  },
} as const satisfies Schema

export const mslSalesSchema = {
  key: "id",
  fields: {
    id: "string",
    mslSales: "MslSale[]",
  },
} as const satisfies Schema

export const salesMeasureUnitSchema = {
  key: "_id",
  fields: {
    disabled: { type: "bool?", default: false },
    _id: "string",
    parent: "string?",
    name: "string?",
    factor: "double?", // base units in one of this unit
    createdAt: "string?",
    updatedAt: "string?",
  },
} as const satisfies Schema

export const salesMeasureUnitsSchema = {
  key: "id",
  fields: {
    id: "string",
    salesMeasureUnits: "SalesMeasureUnit[]",
  },
} as const satisfies Schema

export const SalesTaxSchema = {
  key: "_id",
  fields: {
    type: "string?", // "additive", "inclusive" or "N/A"
    disabled: { type: "bool?", default: false },
    _id: "string",
    name: "string?",
    rate: "double?", // 0.16 is 16 per cent
    createdAt: "string?",
    updatedAt: "string?",
  },
} as const satisfies Schema

export const SalesTaxesSchema = {
  key: "id",
  fields: {
    id: "string",
    salesTaxes: "SalesTax[]",
  },
} as const satisfies Schema

/** The stock of one variant in the van, under the id of the variant. */
export const salesInventorySchema = {
  key: "_id",
  fields: {
    _id: "string",
    warehouse_id: "string?",
    warehouse_name: "string?",
    variant_id: "string",
    product_name: "string?",
    product_id: "string?",
    product_local_name: "string?",
    variant_local_name: "string?",
    listed_price: "int?",
    qty: "double?", // base units, and parts of them: half a kilo
    disabled: { type: "bool?", default: false },
    UpdatedAt: "string?",
  },
} as const satisfies Schema

export const salesInventorysSchema = {
  key: "id",
  fields: {
    id: "string",
    salesInventorys: "SalesInventory[]",
  },
} as const satisfies Schema

export const priceListBySchema = {
  key: "_id",
  fields: {
    _id: "string",
    createdby: "CreatedBy",
    disabled: "bool?",
    name: "string?",
    createdAt: "string?",
    updatedAt: "string?",
  },
} as const satisfies Schema

export const pricesListBySchema = {
  key: "id",
  fields: {
    id: "string",
    prices: "PriceList[]",
  },
} as const satisfies Schema

export const createdBySchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: "string?",
  },
} as const satisfies Schema

export const priceListItemSchema = {
  key: "_id",
  fields: {
    _id: "string",
    product_id: "string",
    variant_id: "string",
    pricelist_id: "string",
    price: "int",
    disabled: { type: "bool?", default: false },
    createdAt: "string",
    updatedAt: "string",
  },
} as const satisfies Schema

export const priceListItemsSchema = {
  key: "id",
  fields: {
    id: "string",
    priceListItems: "PricesListItem[]",
  },
} as const satisfies Schema
