import { constants } from "../../../constants"
import { PreferencesHelper } from "../../../helpers/preferences-helper"
import { currentLanguage } from "../../../i18n/language"
import { device } from "../../../platform/device"
import { generateUUID } from "../../../utils/ids"

export type Headers = Record<string, string | undefined>

export const API_VERSION = "3.4"

/** Adds the headers that every request needs to the given ones. Without them the back office refuses it. */
export async function addHeadersToRequest(headers: Headers): Promise<Headers> {
  try {
    const { userRole, access_token } = await new PreferencesHelper().getAdapterUser()
    return Object.assign(headers, {
      "X-Version-Name": `${device.readableVersion}.${constants.expoVersion}`,
      "X-Platform": userRole === "user" ? device.platform : `admin-${device.platform}`,
      "x-api-version": API_VERSION,
      "x-ruuid": generateUUID(),
      "Content-Type": "application/json",
      lang: currentLanguage(),
      Authorization: access_token || undefined,
      user_role: userRole,
      device_model: device.model,
      device_brand: device.brand,
      device_os: device.systemName,
      device_id: device.deviceId,
      device_os_version: device.systemVersion,
      device_unique_id: await device.uniqueId(),
      "expo-version": String(constants.expoVersion),
    })
  } catch {
    return {}
  }
}

/** For an admin, the back office expects "ios-admin" here, but "admin-ios" in "X-Platform". */
export const platformOf = (role: string) => (role === "admin" ? `${device.platform}-admin` : device.platform)

export const getHeadersToReauth = (role: string, refreshToken: string, namespace: string) => ({
  "x-name-space": namespace,
  refresh_token: refreshToken,
  "Content-Type": "application/json",
  "user-platform": platformOf(role),
})
