import { SettingsHelper } from "../../helpers/settings-helper"
import { UserHelper } from "../../helpers/user-helper"
import { runInBackground } from "../../platform/background-task"
import { reportError } from "../../platform/crash-reporter"
import { Api } from "../api"
import { pullClients } from "../pulls/clients"
import { serializeSettings, serilaizeRepresentativeData } from "./serialisers"

type Updater = () => Promise<true>

/** Stores what was fetched after the screen has handled pending touches. Resolves when the task has ended. */
const storing = (task: () => unknown) =>
  new Promise<true>((resolve, reject) =>
    runInBackground(() =>
      Promise.resolve()
        .then(task)
        .then(() => resolve(true), reject),
    ),
  )

class NotReachedError extends Error {}

const good = <Answer extends { kind: string; temporary?: true }>(answer: Answer) => {
  if (answer.temporary) throw new NotReachedError(answer.kind)
  if (answer.kind !== "ok") throw new Error(answer.kind)
  return answer as Extract<Answer, { kind: "ok" }>
}

/** Reports a failed update, since the screens only show the old data. A lost network isn't reported. */
const updater =
  (name: string, update: Updater): Updater =>
  async () => {
    try {
      return await update()
    } catch (error) {
      if (!(error instanceof NotReachedError)) reportError(`fetching ${name} anew`, error)
      throw error
    }
  }

/** Fetches the clients that changed since the last time. */
export const updateClientsList = updater("clients", async () => {
  if (!(await pullClients(new Api()))) throw new NotReachedError("Some clients are missing")
  return true
})

/** Fetches the representative's permissions, lists and van from the back office. */
export const updateRepresentativeData = updater("the representative", async () => {
  const stored = new UserHelper()
  const ownWord = stored.rememberTracking()
  const { user } = good(await new Api().getCurrentUserData())
  return storing(() => stored.addOrUpdateUserData({ ...serilaizeRepresentativeData(user), ...ownWord() }))
})

export const updateSettingsData = updater("settings", async () => {
  const { settings } = good(await new Api().getSettings())
  const record = await serializeSettings(settings)
  return storing(() => new SettingsHelper().addSettings(record))
})

/** There is nothing to fetch ahead: the stores fetch these records themselves when they reload. */
const updateLater = updater("records", () => storing(() => {}))
export const updateProductsData = updateLater
export const updateSalesMslData = updateLater
export const updateData = updateLater

/** Whether the stores fetch a command's records on reload. "update-rep" can bring a van with other stock. */
export const isFetchedByStores = (command: string) =>
  command === "update-rep" || backgroundCheatSheet[command] === updateLater

/** The commands of the back office, and what the phone fetches for each before its screens reload. */
const updaters = {
  "update-clients": updateClientsList,
  "update-rep": updateRepresentativeData,
  "update-settings": updateSettingsData,
  "update-products": updateProductsData,
  "update-categories": updateProductsData,
  "update-measureunitFamilies": updateProductsData,
  "update-salesmsl": updateSalesMslData,
  "update-inventory": updateData,
  "update-measureunits": updateData,
  "update-pricelists": updateData,
  "update-pricelistItems": updateData,
  "update-taxes": updateData,
  "update-warehouses": updateData,
  "update-workorders": updateData,
  "update-commentsThread": updateData,
  "bulk-update-clients": updateData,
} satisfies Readonly<Record<string, Updater>>
export type ServerCommand = keyof typeof updaters
export const backgroundCheatSheet: Readonly<Record<string, Updater>> = updaters
