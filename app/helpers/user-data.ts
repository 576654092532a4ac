import { constants } from "../constants"
import { crashReporter, reportError } from "../platform/crash-reporter"
import { device } from "../platform/device"
import { UserHelper } from "./user-helper"

type Asked = { getUserId?: boolean; getNamespace?: boolean; getPermissions?: boolean; getUserName?: boolean }

/** The requested fields of the signed-in representative. Before a sign-in, they are there without values. */
export const getUserData = async (asked: Asked) => {
  const user = await new UserHelper().getUser()
  return {
    ...(asked.getUserId && { userId: user.user_id }),
    ...(asked.getNamespace && { namespace: user.namespace }),
    ...(asked.getPermissions && { permissions: user.permissions ?? {} }),
    ...(asked.getUserName && { userName: user.name }),
  }
}

/** Starts the crash reporter for the signed-in account. Later calls in the same run do nothing. */
export const setupBugSnag = async () => {
  if (crashReporter.isStarted()) return
  try {
    const user = await new UserHelper().getUser()
    const version = { expoVersion: `${device.buildNumber}.${constants.expoVersion}` }
    await crashReporter.start(version)
    crashReporter.addMetadata("app", version)
    crashReporter.setUser({
      id: user.user_id ?? undefined,
      email: user.user_name ?? undefined,
      name: user.namespace ?? undefined,
    })
  } catch (error) {
    reportError("starting the crash reporter", error)
  }
}
