import type { Schema } from "../engine/types"

export const assetSchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: "string",
    local_name: { type: "string?", default: "" },
    description: { type: "string?", default: "" },
    barcode: "string?",
    model: { type: "string?", default: "" },
    manufacturer: { type: "string?", default: "" },
    year: { type: "string?", default: "" },
    asset_types: "string[]",
    location: "ClientLocation",
    media: "MediaStorage[]",
    cover_photo: "MediaStorage",
    disabled: { type: "bool?", default: false },
    customFields: { type: "string?", default: "{}" }, // JSON text
    createdAt: "string?",
    creator: "string?",
  },
} as const satisfies Schema

export const assetTypeSchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: "string",
    local_name: { type: "string?", default: "" },
    color: "string",
    disabled: { type: "bool?", default: false },
  },
} as const satisfies Schema

export const assetUnitSchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: "string",
    local_name: { type: "string?", default: "" },
    description: { type: "string?", default: "" },
    serial_nu: { type: "string?", default: "" },
    asset: "Asset",
    media: "MediaStorage[]",
    cover_photo: "MediaStorage",
    customFields: { type: "string?", default: "{}" },
    disabled: { type: "bool?", default: false },
    createdAt: "string?",
    creator: "string?",
  },
} as const satisfies Schema

export const clientLocationSchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: "string",
    description: { type: "string?", default: "" },
    client: "dictionary",
    address: { type: "string?", default: "" },
    media: "MediaStorage[]",
    cover_photo: "MediaStorage",
    contacts: "string[]",
    geoPoint: "double?[]",
    customFields: { type: "string?", default: "{}" },
    disabled: { type: "bool?", default: false },
    createdAt: "string?",
    creator: "string?",
  },
} as const satisfies Schema

export const clientContactSchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: "string",
    local_name: { type: "string?", default: "" },
    phone1: "string?",
    phone2: "string?",
    email: "string?",
    title: "string?",
    extra_info: "string?",
    disabled: { type: "bool?", default: false },
  },
} as const satisfies Schema

export const workOrderCategorySchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: "string",
    local_name: "string?",
    creator: "Creator",
    disabled: { type: "bool?", default: false },
    createdAt: "date?",
  },
} as const satisfies Schema

/** A reference to a record of which the phone stores only the name. */
export const nameAndIdSchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: "string",
  },
} as const satisfies Schema

export const workOrderSchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: "string",
    local_name: { type: "string?", default: "" },
    description: "string?",
    status: "string", // "open", "inprogress", "onhold", "done" or "cancelled"
    creator: "AssignedTo",
    assigned_to: "AssignedTo[]",
    assets: "Asset[]",
    asset_units: "AssetUnit[]",
    forms: "NameAndId[]",
    workorder_categories: "WorkOrderCategory[]",
    due_date: "int?",
    start_date: { type: "int?", default: 0 },
    client_location: "string?", // its id
    priority_human: { type: "string", default: "none" }, // "none", "low", "medium" or "high"
    priority: { type: "int", default: 1 },
    client: "dictionary",
    media: "MediaStorage[]",
    cover_photo: "MediaStorage",
    teams: "string[]",
    build: "string[]",
    createdAt: "date?",
    updatedAt: "date?",
    disabled: { type: "bool?", default: false },
  },
} as const satisfies Schema

/** One comment on a document. */
export const commentThreadSchema = {
  key: "_id",
  fields: {
    _id: "string",
    document_type: "string",
    document_id: "string",
    content: "string",
    local_content: { type: "string?", default: "" },
    time: "int",
    creator: "Creator",
    media: "MediaStorage[]",
    type_name: "string",
    color: { type: "string?", default: "" },
    localization: "string?",
    createdAt: "string",
  },
} as const satisfies Schema

export const thumbnailMediaSchema = {
  key: "_id",
  fields: {
    _id: "string",
    contentType: "string?",
    media_type: "string?",
    mime_type: "string",
    publicUrl: "string",
    createdAt: "string?",
  },
} as const satisfies Schema

export const mediaStorageSchema = {
  key: "_id",
  fields: {
    ...thumbnailMediaSchema.fields,
    thumbnail: "ThumbnailMediaStorage",
  },
} as const satisfies Schema

export const workRequestSchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: "string",
    description: "string?",
    status: "string",
    creator: "Creator",
    assets: "Asset[]",
    asset_units: "AssetUnit[]",
    workorder_categories: "WorkOrderCategory[]",
    workorder: "string?", // the work order made from it
    client_location: "string?", // its id
    priority_human: { type: "string", default: "none" },
    priority: "int?",
    client: "dictionary",
    media: "MediaStorage[]",
    disabled: { type: "bool?", default: false },
    createdAt: "date?",
    updatedAt: "date?",
  },
} as const satisfies Schema

/** The definition of a field that a company added to its assets, asset units or representatives. */
export const customFieldSchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: "string",
    local_name: "string?",
    module: "string", // "asset", "asset-unit" or "rep"
    key: "string",
    type: "string",
    disabled: { type: "bool?", default: false },
  },
} as const satisfies Schema
