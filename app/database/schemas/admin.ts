import type { Schema } from "../engine/types"
import { defaultModules } from "./account"

/** The signed-in admin: one record, under "CURRENT_ADMIN_ID". */
export const adminSchema = {
  key: "_id",
  fields: {
    access_token: "string?",
    refresh_token: "string?",
    _id: "string",
    admin_id: "string?",
    name: "string?",
    owner: { type: "bool?", default: false },
    photo: "string?",
    adminPermissions: "AdminPermissions",
    namespace: "string?",
    user_name: "string?",
    clients_last_updated: "string?",
    logged_out_by: { type: "string?", default: "NONE" }, // "NONE" or "LOGGED_OUT_BY_SYSTEM"
    exp: { type: "int?", default: 0 },
    modules: { type: "string[]", default: defaultModules },
    notifications_id: "string?",
    notifications_push_token: "string?",
  },
} as const satisfies Schema

/** Every record of this tree has a fixed key, so that the next admin who signs in replaces it. */
export const adminPermissionsSchema = {
  key: "_id",
  fields: {
    _id: "string",
    client: "AdminClientPermissions",
    representative: "AdminRepresentativePermissions",
    settings: "AdminSettingsPermissions",
    sales: "AdminSalesPermissions",
    reports: "AdminReportsPermissions",
    timeline: "AdminTimelinePermissions",
    form: "AdminFormPermissions",
    product: "AdminProductPermissions",
    home: "AdminHomePermissions",
  },
} as const satisfies Schema

/** A representative as an admin sees it. */
export const repAdminSchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: "string?",
    username: "string?",
    permissions: "Permissions",
    profile_pic: "string?",
    job_option: { type: "int?", default: 0 },
    location_monitoring: { type: "bool?", default: true },
    msl_sales: "string[]",
    identifier: { type: "int?", default: 0 },
    assigned_warehouse: { type: "string?", default: "" },
    force_online_connectivity: { type: "bool", default: false },
    assigned_plan: { type: "string?", default: "" },
    assignedMainWarehouse: { type: "string?", default: "" },
    teams: "string[]",
    settings: "UserSettings",
    customFields: { type: "string?", default: "" },
    disabled: { type: "bool?", default: false },
  },
} as const satisfies Schema

export const repAdminPermissionsSchema = {
  key: "_id",
  fields: {
    _id: "string",
    repCanAddCalendar: "bool",
    repCanAddClient: "bool",
    repCanEditCalendar: "bool",
    repCanEditClient: "bool",
    repCanSkipPhotoTag: "bool",
    repCanOverrideBonus: "bool",
  },
} as const satisfies Schema

/** What the back office said about the installed version. */
export const releaseStatusSchema = {
  key: "id",
  fields: {
    id: "string",
    expired: "bool?",
    expires_on: "int?",
    is_severe: "bool?",
  },
} as const satisfies Schema

export const errorLoggerSchema = {
  key: "_id",
  fields: {
    _id: "string",
    type: "string",
    data: "string",
  },
} as const satisfies Schema

export const adminClientPermissionSchema = {
  key: "_id",
  fields: {
    _id: "string",
    can_view_list: "bool",
    can_add: "bool",
    can_edit: "bool",
    can_verify: "bool",
    can_disable: "bool",
    can_enable: "bool",
    can_export_client: "bool",
    can_reset_location: "bool",
  },
} as const satisfies Schema

export const adminRepresentativePermissionsSchema = {
  key: "_id",
  fields: {
    _id: "string",
    can_change_password: "bool",
    can_change_permission: "bool",
    can_edit: "bool",
    can_add: "bool",
    can_view_list: "bool",
  },
} as const satisfies Schema

export const adminSettingsPermissionsSchema = {
  key: "_id",
  fields: {
    _id: "string",
    can_view_settings: "bool",
  },
} as const satisfies Schema

export const adminSalesPermissionsSchema = {
  key: "_id",
  fields: {
    _id: "string",
    edit_purchase_order: "bool",
    approve_purchase_order: "bool",
    approve_invoice: "bool",
    cancelled_invoice: "bool",
    cancelled_purchase_order: "bool",
  },
} as const satisfies Schema

export const adminReportsPermissionsSchema = {
  key: "_id",
  fields: {
    _id: "string",
    purchase_order: "bool",
    invoice: "bool",
    visit: "bool",
    note: "bool",
    photo: "bool",
    task: "bool",
    representative: "bool",
    client_coverage_by_tag: "bool",
    client_coverage_by_area: "bool",
    client_coverage: "bool",
    route: "bool",
    audit: "bool",
    frequency: "bool",
    unvisit: "bool",
    can_view_reports: "bool",
  },
} as const satisfies Schema

export const adminTimelinePermissionsSchema = {
  key: "_id",
  fields: {
    _id: "string",
    can_view_timeline: "bool",
  },
} as const satisfies Schema

export const adminFormPermissionsSchema = {
  key: "_id",
  fields: {
    _id: "string",
    can_view_form_report: "bool",
    can_create_form: "bool",
    can_delete_form: "bool",
    can_view_form: "bool",
  },
} as const satisfies Schema

export const adminProductPermissionsSchema = {
  key: "_id",
  fields: {
    _id: "string",
    can_view_list: "bool",
    can_add: "bool",
    can_edit: "bool",
    can_disable: "bool",
  },
} as const satisfies Schema

export const adminHomePermissionsSchema = {
  key: "_id",
  fields: {
    _id: "string",
    can_view: "bool",
  },
} as const satisfies Schema
