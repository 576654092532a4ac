import initSqlJs from "sql.js"
import { assetUri } from "../asset"
import { openJournal } from "./journal"
import { journaledDatabase } from "./journaled"

/**
 * Waits until the tab is visible: a tab that was opened or restored in the background must not take the
 * database from the one in use.
 */
const lookedAt = () =>
  document.visibilityState === "visible"
    ? undefined
    : new Promise((resolve) => addEventListener("visibilitychange", resolve, { once: true }))

/** The database belongs to the tab opened last. An older tab takes it back when it is shown again. */
export const openSqlDatabase = async (name: string) => {
  await lookedAt()
  const sqlJs = await initSqlJs({ locateFile: () => assetUri(require("sql.js/dist/sql-wasm.wasm")) })
  const journal = await openJournal(name)

  const tabs = new BroadcastChannel(name)
  tabs.postMessage("taken")
  tabs.onmessage = () => {
    journal.isTaken = true
    addEventListener("visibilitychange", () => {
      if (document.visibilityState === "visible") location.reload()
    })
  }
  return journaledDatabase(sqlJs, journal)
}
