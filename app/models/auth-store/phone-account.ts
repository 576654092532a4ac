import { DB } from "../../database"
import { AdminHelper, type StoredAdmin } from "../../helpers/admin-helper"
import { type StoredUser, UserHelper } from "../../helpers/user-helper"
import { translate } from "../../i18n"
import { files } from "../../platform/files"
import { location } from "../../platform/location"
import { push } from "../../platform/push"
import { storage } from "../../platform/storage"
import { supportChat } from "../../platform/support-chat"
import { forgetWebPages } from "../../platform/web-page/forget"
import { UnSyncedHelper } from "../../services/offline/un-synced-helper"
import { reporting } from "../../utils/failures"
import { deleteStoredImage } from "../../utils/files"
import { deleteAllKeptFiles } from "../../utils/kept-files"
import { BASE_PATH, MEDIA_DIRECTORY_NAME } from "../../utils/media-folder"

export type Role = "user" | "admin"
export type PhoneAccount = {
  readonly role: Role
  readonly namespace: string
  readonly userName: string
  /** The account's new user name, if the back office has changed it since the sign-in. */
  readonly currentName?: string
}

const phoneAccount = (role: Role, account: StoredUser | StoredAdmin): PhoneAccount => ({
  role,
  namespace: account.namespace ?? "",
  userName: account.user_name ?? "",
  ...("current_username" in account && { currentName: account.current_username || undefined }),
})

const isSameName = (one: string, other: string) => one.trim().toLowerCase() === other.trim().toLowerCase()
/** Whether a sign-in is for the account that the phone knows, by its old or its new user name. */
export const isSameAccount = (known: PhoneAccount, { role, namespace, userName }: PhoneAccount) =>
  known.role === role &&
  isSameName(known.namespace, namespace) &&
  [known.userName, known.currentName ?? ""].some((name) => isSameName(name, userName))

/**
 * Whether the queue holds a user's work. Events that the phone reports by itself don't count: they can wait
 * there even before the first sign-in.
 */
const isWorkWaiting = async () => {
  const waiting = await new UnSyncedHelper().getAllUnSyncedRequests()
  // A queue that can't be read may hold anything.
  return waiting instanceof Error || waiting.some(({ type }) => type !== "events-log")
}

/** Deletes the folder for media. Doesn't fail if there is none. */
export const deleteFileOrDirectory = () => files.delete(`${BASE_PATH}/${MEDIA_DIRECTORY_NAME}`)

/**
 * Deletes everything of the account from the phone. Each step runs even if another one fails; it throws only
 * if records are left. Pass true if the application restarts afterwards: the database is closed, so that late
 * answers can't be stored for the next account.
 */
export const deleteAccount = async (isRestarting = false) => {
  let areRecordsGone = false
  const steps: Readonly<Record<string, () => unknown>> = {
    "sign-in key": () => storage.remove("login"),
    records: async () => {
      areRecordsGone = await new UserHelper().deleteAllSchemas()
      if (areRecordsGone && isRestarting) DB.get()?.close()
    },
    location: () => location.forget(),
    // If records are left, close only the synced database: another attempt needs the local one.
    "device sync": () => (areRecordsGone ? DB.removeAllListener() : DB.getRealmSync()?.close()),
    "support chat": () => supportChat.signOut(),
    media: deleteFileOrDirectory,
    "hosted pages": forgetWebPages,
    "the company's logo": async () => {
      await storage.remove("logo")
      await deleteStoredImage("namespace")
    },
    pictures: deleteAllKeptFiles,
    "temporary files": () => files.clearCache(),
    push: () => push.signOut(),
  }
  for (const [name, step] of Object.entries(steps)) await reporting(`signing out: ${name}`, step)
  if (!areRecordsGone) throw new Error(translate("loginScreen.dataNotDeleted"))
}

const signOutBySystem = (role: Role) =>
  role === "admin" ? new AdminHelper().logoutAdminBySys() : new UserHelper().logoutUser()

/**
 * Cleans up after a sign-in that the back office accepted, but that failed later. Deletes the account, unless
 * it was on the phone before, or work waits that only it can send: then it is signed out as by the system.
 */
export const giveUpSignIn = async (role: Role, wasKept: boolean) => {
  if (wasKept || (await isWorkWaiting())) await signOutBySystem(role)
  else await deleteAccount()
}

/** The account that the system signed out, if any. No other can sign in before it. */
export const findKeptAccount = async (role: Role) => {
  const [users, admins] = [new UserHelper(), new AdminHelper()]
  const account = phoneAccount(role, await (role === "admin" ? admins.getAdmin() : users.getUser()))
  if (await (role === "admin" ? admins.isAdminLoggedOutBySys() : users.isUserLoggedOutBySystem()))
    return account

  // The application may have ended during a sign-in while work was waiting: treat the account as signed out
  // by the system.
  if (!account.userName || (await storage.read("login")) || !(await isWorkWaiting())) return undefined
  await signOutBySystem(role)
  return account
}

/**
 * Prepares the phone for this account. Records of another one, left by an interrupted sign-in, are deleted,
 * so that the two never mix. Throws if work still waits there: only the other account can send it.
 */
export const takeOverPhone = async (account: PhoneAccount) => {
  const [user, admin] = [await new UserHelper().getUser(), await new AdminHelper().getAdmin()]
  const known = [phoneAccount("user", user), phoneAccount("admin", admin)]
  if (known.every((other) => !other.namespace || isSameAccount(other, account))) return
  if (await isWorkWaiting()) throw new Error(translate("loginScreen.loginWithSameAccount"))
  if (!(await new UserHelper().deleteAllSchemas())) throw new Error(translate("loginScreen.dataNotDeleted"))
  await reporting("forgetting the last positions", () => location.forget())
}
