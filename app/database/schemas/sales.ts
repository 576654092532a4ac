import type { Schema } from "../engine/types"

/** A saved basket. Its id joins the client's id, the kind of basket and the catalogue of its products. */
export const salesCartSchema = {
  key: "id",
  fields: {
    id: "string",
    isCartChanged: { type: "bool?", default: false },
    cart: "string", // JSON text
    calculatedAt: "int?",
    media: "string?", // JSON text of an order's photos and files
  },
} as const satisfies Schema

/** How many documents of each kind were made: the next one gets the following number. */
export const serialActivitySchema = {
  key: "id",
  fields: {
    id: "string",
    frm_count: { type: "int?", default: 0 },
    payment: { type: "int?", default: 0 },
    invoice: { type: "int?", default: 0 },
    settlement: { type: "int?", default: 0 },
    returns: { type: "int?", default: 0 },
    proforma: { type: "int?", default: 0 },
    transfer: { type: "int?", default: 0 },
  },
} as const satisfies Schema

/** One field of the company's own invoice layout. */
export const customInvoiceSchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: "string",
    local_name: "string?",
    key: "string",
    position: "int",
    visibility: { type: "bool", default: false },
    description: "string",
  },
} as const satisfies Schema

export const returnReasonSchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: "string",
    local_name: { type: "string?", default: "" },
    disabled: { type: "bool", default: false },
  },
} as const satisfies Schema

export const transferSchema = {
  key: "_id",
  fields: {
    creator: "Creator",
    company_namespace: "string?[]",
    _id: "string",
    type: "string?", // "load" or "unload"
    from: "FromTo",
    to: "FromTo",
    variants: "Variants[]",
    status: "string?",
    updatedAt: "string?",
    createdAt: "string?",
  },
} as const satisfies Schema

export const transfersSchema = {
  key: "id",
  fields: {
    id: "string",
    transfers: "Transfer[]",
  },
} as const satisfies Schema

export const creatorSchema = {
  key: "_id",
  fields: {
    _id: "string?",
    type: "string?",
    name: "string?",
  },
} as const satisfies Schema

/** One end of a transfer: a warehouse. */
export const fromToSchema = {
  key: "_id",
  fields: {
    _id: "string",
    disabled: "bool?",
    name: "string?",
  },
} as const satisfies Schema

/** One line of a transfer. */
export const variantsSchema = {
  key: "_id",
  fields: {
    _id: "string",
    variant_id: "string?",
    qty: "int?",
  },
} as const satisfies Schema

export const wareHouseSchema = {
  key: "_id",
  fields: {
    disabled: "bool?",
    company_namespace: "string?[]",
    _id: "string",
    name: "string?",
    type: "string?",
    rep_id: "string?",
    createdAt: "string?",
    updatedAt: "string?",
  },
} as const satisfies Schema

export const wareHousesSchema = {
  key: "id",
  fields: {
    id: "string",
    wareHouses: "WareHouse[]",
  },
} as const satisfies Schema
