import { plainCopy } from "../../database/engine/records"
import { recordIds } from "../../database/record-ids"
import { permissionsSchema } from "../../database/schemas/account"
import type { StoredUser } from "../../helpers/user-helper"
import { permissionsFrom } from "../../services/api/models/accounts"
import { readKept } from "../../utils/kept-json"

/**
 * The signed-in representative. Fields that aren't stored yet have defaults, since screens read them from the start.
 */
export const repDataOf = (user: StoredUser) =>
  plainCopy({
    id: user.user_id ?? "",
    name: user.name ?? "",
    username: user.user_name ?? "",
    profile_pic: user.profile_pic ?? null,
    permissions: permissionsFrom(
      (flag) => user.user_permissions?.[flag] ?? permissionsSchema.fields[flag].default,
    ),
    settings: user.settings ?? {
      _id: recordIds.USER_SETTINGS_ID,
      allowable_accuracy: 0,
      location_permission: "always_allow",
    },
    modules: user.modules ?? [],
    job_category: user.job_category ?? [],
    job_option: user.job_option ?? 0,
    location_monitoring: user.location_monitoring ?? false,
    force_online_connectivity: user.force_online_connectivity ?? false,
    identifier: user.identifier ?? 0,
    msl_sales: user.msl_sales ?? [],
    assigned_warehouse: user.assigned_warehouse ?? "",
    assignedMainWarehouse: user.assignedMainWarehouse ?? "",
    assigned_plan: user.assigned_plan ?? "",
    teams: user.teams ?? [],
    lines: user.lines ?? [],
    customFields: readKept<Readonly<Record<string, unknown>>>(user.customFields, {}),
  })

export type RepData = ReturnType<typeof repDataOf>
