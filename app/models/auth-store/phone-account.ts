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
  /** The same person's, where the office has changed it since he signed in. */
  readonly currentName?: string
}

const phoneAccount = (role: Role, account: StoredUser | StoredAdmin): PhoneAccount => ({
  role,
  namespace: account.namespace ?? "",
  userName: account.user_name ?? "",
  ...("current_username" in account && { currentName: account.current_username || undefined }),
})

const isSameName = (one: string, other: string) => one.trim().toLowerCase() === other.trim().toLowerCase()
/** Whether somebody signs in to the account that the phone knows. */
export const isSameAccount = (known: PhoneAccount, { role, namespace, userName }: PhoneAccount) =>
  known.role === role &&
  isSameName(known.namespace, namespace) &&
  [known.userName, known.currentName ?? ""].some((name) => isSameName(name, userName))

/** What the phone reports by itself is nobody's work: it can wait here before the very first sign-in. */
const isWorkWaiting = async () => {
  const waiting = await new UnSyncedHelper().getAllUnSyncedRequests()
  // A queue that can't be read may hold anything.
  return waiting instanceof Error || waiting.some(({ type }) => type !== "events-log")
}

/** A folder that isn't there is as good as deleted. */
export const deleteFileOrDirectory = () => files.delete(`${BASE_PATH}/${MEDIA_DIRECTORY_NAME}`)

/**
 * Takes everything of the account from the phone. Every step is tried, whatever becomes of the others; it fails only
 * when records are left. Whoever restarts the application afterwards passes true: what is still on its way then finds
 * no database any more, and can't wait there for the next account.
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
    // With records left the local database stays open, for another attempt.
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
 * The end of a sign-in that got in and then failed. Nothing of it stays, unless the account was kept here before, or work
 * waits that only it can send: then it is signed out by the system, as it was before.
 */
export const giveUpSignIn = async (role: Role, wasKept: boolean) => {
  if (wasKept || (await isWorkWaiting())) await signOutBySystem(role)
  else await deleteAccount()
}

/** The account that the system signed out: no other may sign in before it. */
export const findKeptAccount = async (role: Role) => {
  const [users, admins] = [new UserHelper(), new AdminHelper()]
  const account = phoneAccount(role, await (role === "admin" ? admins.getAdmin() : users.getUser()))
  if (await (role === "admin" ? admins.isAdminLoggedOutBySys() : users.isUserLoggedOutBySystem()))
    return account

  // The application may have ended in the middle of a sign-in, with work waiting.
  if (!account.userName || (await storage.read("login")) || !(await isWorkWaiting())) return undefined
  await signOutBySystem(role)
  return account
}

/**
 * Makes the phone this account's own. A sign-in that broke off may have left records of somebody else, and the two must
 * never mix. Work that still waits there keeps everybody else out.
 */
export const takeOverPhone = async (account: PhoneAccount) => {
  const [user, admin] = [await new UserHelper().getUser(), await new AdminHelper().getAdmin()]
  const known = [phoneAccount("user", user), phoneAccount("admin", admin)]
  if (known.every((other) => !other.namespace || isSameAccount(other, account))) return
  if (await isWorkWaiting()) throw new Error(translate("loginScreen.loginWithSameAccount"))
  if (!(await new UserHelper().deleteAllSchemas())) throw new Error(translate("loginScreen.dataNotDeleted"))
  await reporting("forgetting the last positions", () => location.forget())
}
