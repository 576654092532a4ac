import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { render, screen } from "@testing-library/react-native"
import { App } from "../app/app"
import { DB } from "../app/database"
import { openDatabase } from "../app/database/engine/database"
import { recordIds } from "../app/database/record-ids"
import { schemas, schemaVersion } from "../app/database/schemas"
import { OtherHelper } from "../app/helpers/other-helper"
import { PreferencesHelper } from "../app/helpers/preferences-helper"
import { StartEndDayTimeHelper } from "../app/helpers/start-end-day-time-helper"
import { UserHelper } from "../app/helpers/user-helper"
import { en } from "../app/i18n/en"
import * as reachability from "../app/platform/reachability"
import { openSqlFile } from "../app/platform/sql/testing"
import { storage } from "../app/platform/storage"
import { addHeadersToRequest } from "../app/services/api/transport/headers"
import { activeRoute } from "../app/services/offline/queue-storage"
import { compare } from "./compare"
import { client, pages } from "./received"

// Only a phone can draw a map.
jest.mock("@maplibre/maplibre-react-native", () => new Proxy({}, { get: () => () => null }))
// There is no back office, and each start would keep trying to reach it.
jest.spyOn(reachability, "watchReachability").mockReturnValue(() => {})
jest.spyOn(DB, "setupRealmSyncCredentials").mockResolvedValue()

const folder = mkdtempSync(join(tmpdir(), "bench-"))
afterAll(() => rmSync(folder, { recursive: true }))

const open = (name: string) => {
  const db = openDatabase(openSqlFile(join(folder, name)), { schemas, version: schemaVersion })
  DB.set(db)
  return db
}

/** The phone of a representative whose working day runs. */
const phone = async (name: string, clients: number) => {
  const db = open(name)
  await storage.write("login", "YES")
  await new PreferencesHelper().updateUserRole("user")
  await new UserHelper().addOrUpdateUserData({
    user_id: "0123456789abcdef01234567",
    user_permissions: { _id: recordIds.USER_PERMISSIONS_ID },
  })
  await OtherHelper.setSetupStatus(true)
  const startTime = Date.now()
  await StartEndDayTimeHelper.updateStartEndOfDayTimeWroking({
    open: true,
    startTime,
    endTime: startTime + 36e5,
  })
  for (const page of pages(clients / 500, client)) db.saveAll("Client", page)
  return db
}

compare(
  "the first screen with 50,000 clients, to none",
  1.2,
  async () => {
    const start = async (name: string, clients: number) => {
      const db = await phone(name, clients)
      db.close()
      return async () => {
        jest.spyOn(DB, "open").mockImplementation(async () => void open(name))
        render(<App />)
        await screen.findByText(en.mapViewScreen.workday, {}, { timeout: 20_000, interval: 1 })
        screen.unmount()
      }
    }
    return { bare: await start("none.db", 0), ours: await start("many.db", 50_000) }
  },
  15,
)

compare("all headers of a request, to reading its account", 1, async () => {
  const db = await phone("requests.db", 0)
  const times = Array.from({ length: 100 })
  return {
    async bare() {
      for (const _ of times) {
        db.get("Preferences", recordIds.PREFERENCES_ID)
        db.get("User", recordIds.USER_SCHEMA_ID)
        db.get("Others", "others")
        await storage.read("localLang")
      }
    },
    async ours() {
      for (const _ of times) {
        await addHeadersToRequest({})
        activeRoute()
      }
    },
  }
})
