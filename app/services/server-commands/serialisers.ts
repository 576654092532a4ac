import type { ValuesOf } from "../../database/engine/types"
import { recordIds } from "../../database/record-ids"
import { database, storedPermissions } from "../../database/records"
import { pulledClient } from "../../helpers/clients-helper"
import { storage } from "../../platform/storage"
import { imageToBase64, storeImageToLocalStorage } from "../../utils/files"
import type { companySettings } from "../api/company-settings"
import type { Client, User } from "../api/models"

/** The changes also include clients who were taken from the representative. These are disabled. */
export const serilaizeClients = (clients: readonly Client[], userId?: string | null): ValuesOf<"Client">[] =>
  clients.map((client) => ({
    ...pulledClient(client),
    disabled: client.disabled || !client.assignedTo.some(({ _id }) => _id === userId),
  }))

/** A new van or sales list has other records: its marks are reset, so that all of them are fetched. */
const marksBefore = ({ assigned_warehouse, msl_sales }: User): ValuesOf<"User"> => {
  const stored = database().get("User", recordIds.USER_SCHEMA_ID)
  return {
    ...((stored?.assigned_warehouse ?? "") !== (assigned_warehouse ?? "") && {
      warehouses_last_updated: "0",
      inventories_last_updated: "0",
    }),
    ...(`${stored?.msl_sales ?? ""}` !== `${msl_sales}` && { mslProducts_last_updated: "0" }),
  }
}

/**
 * The fields of the signed-in representative that the back office decides. The others stay as they are
 * stored, such as the tokens, and the marks of records that are still valid.
 */
export const serilaizeRepresentativeData = (user: User): ValuesOf<"User"> => ({
  ...marksBefore(user),
  // The phone stores one record of each under a fixed id, whatever id the back office sends.
  user_permissions: storedPermissions(recordIds.USER_PERMISSIONS_ID, user.permissions),
  settings: Object.keys(user.settings).length
    ? { ...user.settings, _id: recordIds.USER_SETTINGS_ID }
    : undefined,
  name: user.name,
  current_username: user.username,
  profile_pic: user.profile_pic,
  job_option: user.job_option,
  job_category: user.job_category,
  location_monitoring: user.location_monitoring,
  msl_sales: user.msl_sales,
  identifier: user.identifier,
  assigned_warehouse: user.assigned_warehouse,
  force_online_connectivity: user.force_online_connectivity ?? false,
  assigned_plan: user.assigned_plan,
  teams: user.teams,
  assignedMainWarehouse: user.assignedMainWarehouse,
  lines: user.lines,
  customFields: typeof user.customFields === "string" ? user.customFields : JSON.stringify(user.customFields),
})

/**
 * The company's settings in their stored form. A group that wasn't received keeps its stored values. The logo
 * is stored as a picture, since invoices are also printed offline.
 */
export const serializeSettings = async (
  settings: ReturnType<typeof companySettings>,
): Promise<ValuesOf<"Settings">> => {
  const { liveLocation, geofencing, salesSettings, visit } = settings
  return {
    _id: recordIds.SETTING_APP,
    live_location: liveLocation && {
      _id: liveLocation.id,
      is_liveLocation_enabled: liveLocation.isLiveLocationEnabled,
      from: liveLocation.from,
      to: liveLocation.to,
    },
    geofencing: geofencing && {
      _id: geofencing.id,
      is_goefencing_enabled_in_start_visit: geofencing.isGoefencingEnabledInStartVisit ?? false,
      is_goefencing_enabled_in_end_visit: geofencing.isGoefencingEnabledInEndVisit ?? false,
      radius: geofencing.radius ?? storedSettings()?.geofencing?.radius ?? usualRadiusMeters,
      isGeofencingEnabled: geofencing.isGeofencingEnabled ?? false,
    },
    salesSettings: salesSettings && { ...salesSettings, logo: await storedLogo(salesSettings.logo) },
    visit: { ...visit, _id: visit._id || "visit" },
  }
}

/** For a company that never sent a valid radius. */
const usualRadiusMeters = 350

const storedSettings = () => database().get("Settings", recordIds.SETTING_APP)

/** The logo as base64 text, downloaded at most once a day. After a failure, the stored one or the address. */
const storedLogo = async (address: string) => {
  if (!address) return address
  const stored = storedSettings()?.salesSettings?.logo
  const kept = stored && !isAddress(stored) ? stored : undefined
  const source = `${new Date().toDateString()} ${address}`
  try {
    if (kept && (await storage.read("logo")) === source) return kept
    const logo = await imageToBase64(await storeImageToLocalStorage(address, "namespace"))
    await storage.write("logo", source)
    return logo
  } catch {
    return kept ?? address
  }
}

const isAddress = (logo: string) => logo.includes(":")
