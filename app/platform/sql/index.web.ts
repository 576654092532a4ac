import initSqlJs from "sql.js"
import { assetUri } from "../asset"
import { openJournal } from "./journal"
import { journaledDatabase } from "./journaled"

/** A tab that was opened in the background, or restored there, would take it from the one that somebody works in. */
const lookedAt = () =>
  document.visibilityState === "visible"
    ? undefined
    : new Promise((resolve) => addEventListener("visibilitychange", resolve, { once: true }))

/** The database of the tab that was opened last. An older one takes it back when somebody returns to it. */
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
