import { recordIds } from "../record-ids"
import { permissionsSchema, userSchema } from "../schemas/account"
import { permissionsView } from "./permissions"
import type { GivenTo } from "./received"
import { recordClass } from "./record-class"

/** The fields that say up to when each kind of record was pulled. */
export const pullMarks = Object.keys(userSchema.fields).filter((field) => /_last_updated?$/.test(field))

const allowedAtFirst = () => {
  const { _id, rep_can_override_bonus, rep_can_edit_product_price, ...flags } = permissionsSchema.fields
  return Object.fromEntries(Object.entries(flags).map(([flag, spec]) => [flag, spec.default]))
}

/** The starting values of a representative, before the back office has sent any. */
const nobody = (): GivenTo<"User"> => ({
  ...Object.fromEntries(pullMarks.map((mark) => [mark, ""])),
  _id: recordIds.USER_SCHEMA_ID,
  user_name: "",
  user_permissions: { _id: recordIds.USER_PERMISSIONS_ID, ...allowedAtFirst() },
  job_option: 0,
  job_category: [],
  modules: [],
  teams: [],
  lines: [],
  selected_product_lines: [],
  location_monitoring: false,
  force_online_connectivity: false,
  assigned_warehouse: "",
  assigned_plan: "",
  assignedMainWarehouse: "",
  settings: { _id: recordIds.USER_SETTINGS_ID, allowable_accuracy: 0, location_permission: "always_allow" },
  customFields: "{}",
})

const StoredUser = recordClass("User", {
  filled: {
    _id: "",
    user_id: "",
    access_token: "",
    refresh_token: "",
    namespace: "",
    name: "",
    logged_out_by: "NONE",
    identifier: 0,
    msl_sales: [],
  },
})

/** The signed-in representative. Made from null, it has the starting values. */
export class UserCollection extends StoredUser {
  constructor(data: GivenTo<"User"> | null = {}) {
    super(data ?? nobody())
  }

  get permissions() {
    return permissionsView(this.user_permissions)
  }
}
