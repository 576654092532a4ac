import type { Schema } from "../engine/types"

/** A customer. `toBeDeleted` marks a client that a pull of all clients didn't bring. */
export const clientSchema = {
  key: "client_id",
  fields: {
    client_id: "string",
    name: "string?",
    description: "string?",
    latitude: "double?",
    longitude: "double?",
    tags: "Tag[]",
    specialities: "Speciality[]",
    disabled: { type: "bool?", default: false },
    formatted_address: "string?",
    location_verified: "bool?",
    assigned_to: "AssignedTo[]",
    profile_pic: "string?",
    logo: "string?",
    website: "string?",
    email: "string?",
    payment_type: "string?",
    comment: "string?",
    status: "string?",
    distance: { type: "int", default: 0 }, // metres from the phone
    job_category: "JobCategory[]",
    lines: "ProductLine[]",
    availability_msl: "AvailabilityMsl[]",
    cell_phone: "string?",
    city: "string?",
    client_code: "string?",
    contact_name: "string?",
    contact_title: "string?",
    country: "string?",
    phone: "string?",
    state: "string?",
    zip: "string?",
    created_at: "string?",
    updated_at: "string?",
    last_location_update: "string?",
    assigned_products: "string[]",
    sv_priceList: "string?",
    financials: "Financials",
    tax_number: "string?",
    paymentTerm: { type: "int?", default: 0 }, // days
    toBeDeleted: { type: "bool?", default: false },
    enable_payment_terms_grace_period_days: { type: "bool?", default: false },
    enable_invoice_balance_limit: { type: "bool?", default: false },
    payment_terms_grace_period_days: { type: "int?", default: 0 },
    invoice_balance_limit: { type: "double?", default: 0 },
  },
} as const satisfies Schema

export const clientsSchema = {
  key: "id",
  fields: {
    id: "string",
    clients: "Client[]",
  },
} as const satisfies Schema

/** A label of clients, areas or photos, shared by all that carry it. */
export const tagSchema = {
  key: "_id",
  fields: {
    _id: "string",
    tag: "string",
    type: "string", // "client", "area" or "photo"
    disabled: { type: "bool?", default: false },
    is_selected: { type: "bool?", default: false },
  },
} as const satisfies Schema

/** A person named on a client or a work order. */
export const assignedToSchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: "string",
  },
} as const satisfies Schema

export const financialsSchema = {
  key: "id",
  fields: {
    id: "string",
    creditLimit: "int?",
  },
} as const satisfies Schema

export const specialitySchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: "string",
    local_name: "string?",
    disabled: { type: "bool?", default: false },
    is_selected: { type: "bool?", default: false },
  },
} as const satisfies Schema

/** The ongoing visit: one record, under "CURRENT_VISIT_ID", or none. */
export const visitSchema = {
  key: "_id",
  fields: {
    _id: "string",
    visit_client: "Client",
    visit_id: "string?",
    visit_time: "string?", // milliseconds, as text
    visit_type: "string?",
    visit_jobs_categories: "SavedJobCategory[]",
    assigned_products: "Product[]",
    is_client_disabled: { type: "bool?", default: false },
    is_item_selection_submitted: { type: "bool?", default: false },
    workorder: { type: "string?", default: "" },
    open_forms: "string?", // JSON text: the fields of the forms that are being filled, by form
    open_work: "string?", // JSON text: the note, the photos and the item status that are being entered
  },
} as const satisfies Schema

export const visitFeedbackSchema = {
  key: "_id",
  fields: {
    _id: "string",
    label: "string",
  },
} as const satisfies Schema

export const jobCategorySchema = {
  key: "_id",
  fields: {
    _id: "string",
    ar_name: "string?",
    en_name: "string?",
    deleted_at: "int?",
    description: "string?",
    disabled: "bool?",
    from_date: "int?",
    end_date: "int?",
    is_sequence: "bool?",
    updatedAt: "string?",
    createdAt: "string?",
    jobs: "Job[]",
  },
} as const satisfies Schema

/**
 * A task of a visit. Kinds: 0 Task, 1 Photo, 2 Note, 3 Form, 4 Audit, 5 Availability, 7 Shelfshare, 8 Secondary,
 * 9 Checkout, 10 ItemStatus, 11 RetailExecution.
 */
export const jobSchema = {
  key: "_id",
  fields: {
    _id: "string",
    description: "string?",
    is_required: "bool?",
    order: "int?",
    product_id: "string?",
    form_id: "string?",
    msl_id: "string?",
    template_id: "string?",
    tag: "Tag",
    type: "int?",
  },
} as const satisfies Schema

/** A job category as copied into the ongoing visit, with the progress of its jobs. */
export const savedJobCategorySchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: "string",
    jobs: "SavedJob[]",
  },
} as const satisfies Schema

export const savedJobSchema = {
  key: "_id",
  fields: {
    _id: "string",
    description: "string?",
    is_required: "bool?",
    order: "int?",
    product_id: "string?",
    form_id: "string?",
    msl_id: "string?",
    template_id: "string?",
    tag: "string?", // only its id, unlike in a job
    tagObject: "Tag",
    type: "int?",
    done: "bool",
    start_time: "string?",
  },
} as const satisfies Schema

/** One planned visit to a client. */
export const tripsSchema = {
  key: "_id",
  fields: {
    _id: "string",
    from: { type: "string?", default: "" },
    to: { type: "string?", default: "" },
    route: "string?",
    client: "string",
    isCompleted: { type: "bool", default: false },
  },
} as const satisfies Schema

/** One route of the day. Planned visits without a route are in "unRouted". */
export const listSchema = {
  key: "id",
  fields: {
    id: "string",
    plan: "Trips[]",
  },
} as const satisfies Schema

export const plansSchema = {
  key: "id",
  fields: {
    id: "string",
    day: "string",
    list: "List[]",
  },
} as const satisfies Schema
