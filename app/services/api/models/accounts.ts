import type { ValuesOf } from "../../../database/engine/types"
import { type PermissionFlag, permissionFlags } from "../../../database/permission-flags"
import { recordIds } from "../../../database/record-ids"
import { asHeld } from "../../../database/records/received"
import { schemas } from "../../../database/schemas"
import { permissionsSchema } from "../../../database/schemas/account"
import { adminPermissionsSchema } from "../../../database/schemas/admin"
import { imageAddress, type ReceivedMedia } from "./media"
import { each, field, flag, linkedId, linkedIds, list, model, orElse, text, unfilled } from "./response-model"

/** A flag that the back office doesn't send has no value, which isn't the same as false. */
export type Permissions = { _id: string } & { [Flag in PermissionFlag]?: boolean | null }
export type RepresentativeSettings = ValuesOf<"UserSettings">

export const permissionsFrom = <Flag>(flagOf: (key: (typeof permissionFlags)[PermissionFlag]) => Flag) =>
  Object.fromEntries([
    ["_id", recordIds.USER_PERMISSIONS_ID],
    ...Object.entries(permissionFlags).map(([name, key]) => [name, flagOf(key)]),
  ]) as { _id: string } & Record<PermissionFlag, Flag>

type Received<Rights> = { _id?: string; admin?: string; permissions?: Rights | null }

/** The permissions of an account. They may be missing, but an answer without an id isn't an account. */
const rightsIn = <Rights>({ _id, admin, permissions }: Received<Rights>): Partial<Rights> => {
  if (!permissions && !_id && !admin) throw new Error("The answer holds no account")
  return permissions ?? {}
}

type ReceivedRepresentative = Received<ValuesOf<"Permissions">> & {
  settings?: RepresentativeSettings | null
  cover_photo?: ReceivedMedia | null
  profile_pic?: string | null
  customFields?: object | null
}

/** What the representative's own record and the admin's list of representatives have in common. */
const representative = {
  permissions: field<Permissions>(
    () => permissionsFrom((key) => permissionsSchema.fields[key].default),
    (rep: ReceivedRepresentative) => {
      const rights = rightsIn(rep)
      return permissionsFrom((key) => rights[key])
    },
  ),
  settings: field<RepresentativeSettings>(
    () => ({ _id: recordIds.USER_SETTINGS_ID, allowable_accuracy: 0, location_permission: "always_allow" }),
    ({ settings }: ReceivedRepresentative) =>
      settings
        ? {
            _id: recordIds.USER_SETTINGS_ID,
            allowable_accuracy: settings.allowable_accuracy,
            location_permission: settings.location_permission,
          }
        : {},
  ),
  disabled: flag,
  ...each(text, "name", "username"),
  ...each(field(0), "job_option", "identifier"),
  location_monitoring: field(false, "live_location"),
  msl_sales: list<string>(linkedIds("msl_sales")),
  assigned_warehouse: field("", linkedId("assigned_warehouse")),
  assignedMainWarehouse: field("", linkedId("assigned_main_warehouse")),
  assigned_plan: field("", linkedId("assigned_plan")),
  force_online_connectivity: field<boolean | null>(
    false,
    ({ force_online_connectivity = false }: { force_online_connectivity?: boolean | null }) =>
      force_online_connectivity,
  ),
  teams: list<string>(linkedIds("teams")),
}

/** The signed-in representative. */
export class User extends model({
  ...representative,
  id: field("", "_id"),
  linkedToDevice: field(false, "linked_to_device"),
  phoneNumber: field("", "phone"),
  integrationId: field("", "integration_id"),
  monthlySalesTarget: field(0, "monthly_sales_target"),
  dailyTargetVisit: field(0, "daily_target_visit"),
  salesType: field(1, "sales_type"),
  profile_pic: field<string | null>(
    null,
    (rep: ReceivedRepresentative) => imageAddress(rep.cover_photo, rep.profile_pic) ?? null,
  ),
  job_category: list<ValuesOf<"JobCategory">>(orElse("job_category", () => [])),
  selected_product_lines: list<string>(unfilled),
  lines: list<ValuesOf<"ProductLine">>(orElse("lines", () => [])),
  /** JSON text once received, as it is stored. */
  customFields: field<object | string>(
    () => ({}),
    (rep: ReceivedRepresentative) => JSON.stringify(rep.customFields ?? {}),
  ),
}) {}

/** One of the representatives that an admin manages. A received password stays out: only the rows here are taken. */
export class Rep extends model({
  ...representative,
  _id: text,
  profile_pic: field<string | null>(null),
  customFields: field<object | string | null>(
    () => ({}),
    (rep: ReceivedRepresentative) => (rep.customFields ? JSON.stringify(rep.customFields) : null),
  ),
}) {}

const adminGroupIds = {
  client: recordIds.ADMIN_CLIENT_PERMISSIONS_ID,
  form: recordIds.ADMIN_FORM_PERMISSIONS_ID,
  home: recordIds.ADMIN_HOME_PERMISSIONS_ID,
  product: recordIds.ADMIN_PRODUCT_PERMISSIONS_ID,
  reports: recordIds.ADMIN_REPORTS_PERMISSIONS_ID,
  representative: recordIds.ADMIN_REP_PERMISSIONS_ID,
  sales: recordIds.ADMIN_SALES_PERMISSIONS_ID,
  settings: recordIds.ADMIN_SETTINGS_PERMISSIONS_ID,
  timeline: recordIds.ADMIN_TIMELINE_PERMISSIONS_ID,
}
type AdminGroup = keyof typeof adminGroupIds
type AdminRights = { _id?: string } & { [Group in AdminGroup]: { _id?: string } }

/** Gives the permissions and their groups the fixed keys under which the phone stores them. */
export function addIdsToPermissions<Rights extends AdminRights>(permissions: Rights): Rights {
  permissions._id = recordIds.ADMIN_PERMISSIONS_ID
  for (const [group, id] of Object.entries(adminGroupIds)) permissions[group as AdminGroup]._id = id
  return permissions
}

/** All groups with all their flags, as they are stored. An admin doesn't have a right that the back office leaves out. */
const completeRights = (received: { readonly [Group in AdminGroup]?: object | null }) => {
  const groups = Object.keys(adminGroupIds) as AdminGroup[]
  return Object.fromEntries(
    groups.map((group) => {
      const told: Readonly<Record<string, unknown>> = { ...received[group] }
      const flags = Object.keys(schemas[adminPermissionsSchema.fields[group]].fields)
      const rights = flags.map((flag) => [flag, asHeld("bool", told[flag]) === true])
      return [group, { ...told, ...Object.fromEntries(rights) }]
    }),
  ) as AdminRights
}

/** The signed-in admin, read from the admin's own record. */
export class Admin extends model({
  _id: field("", unfilled),
  admin_id: field("", "_id"),
  owner: flag,
  ...each(text, "access_token", "refresh_token", "name"),
  photo: field<string | null>(null, "profile_photo"),
  adminPermissions: field<ValuesOf<"AdminPermissions">>(
    () => ({}),
    (admin: Received<AdminRights>) => addIdsToPermissions(completeRights(rightsIn(admin))),
  ),
  namespace: field("", unfilled),
  user_name: field("", "email"),
  clients_last_updated: field<string | null>(null, unfilled),
  logged_out_by: field("NONE", unfilled),
  exp: field(0),
  modules: list<string>(unfilled),
}) {
  /** The answer to a sign-in names some things differently, and tells the modules. */
  static fromSignIn(answer: object) {
    return Admin.from(answer, { admin_id: "admin", photo: "photo", user_name: unfilled, modules: "modules" })
  }
}
