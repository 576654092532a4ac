import { database } from "../../database/records"
import { RealeaseHelper } from "../../helpers/realease-helper"
import { paper } from "../../platform/printer"
import { signedInPhone, startTestOffice } from "../../services/api/testing"
import { Environment } from "../environment"
import { createRootStore } from "../root-store/root-store"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

/** A signed-in phone whose application can be started more than once, and its company. */
const phone = async (namespace: string) => {
  const { api } = await signedInPhone(namespace)
  const world = office.world(namespace)
  const start = () => createRootStore(new Environment(api)).settingsStore
  const change = (group: string, values: object | null) => {
    const [document] = world.tables.settings.filter((row) => Boolean(row[group]))
    const changed = values && { ...(document![group] as object), ...values }
    world.tables.settings.put({ _id: document!._id, [group]: changed })
  }
  return { world, start, change }
}

test("the settings of the company apply, and again at a start without network", async () => {
  const { world, start, change } = await phone("settings-offline")
  change("geofencing", { visit_end: false, radius: "120.5" })
  change("live_location", { active: true, from: null })
  await start().loadAndSaveSettings()

  world.fail({ call: "GET /sso/settings", times: 0, status: 500 })
  const settings = start()
  expect(settings).toMatchObject({ radius: 350, isLiveLocationEnabled: false, salesSetting: {} })
  await settings.loadAndSaveSettings()
  expect(settings).toMatchObject({
    isGeofencingEnabled: true,
    isGeofencingEnabledOnStartVisit: true,
    isGeofencingEnabledOnEndVisit: false,
    radius: 120,
    isLiveLocationEnabled: true,
    liveLocationFrom: "0",
    visit: { manual_product_line_selection: expect.any(Boolean) },
    salesSetting: { currency: "JOD", logo: expect.stringMatching(/^[\w+/]+=*$/) },
  })
})

test("groups that came apply, whatever is missing, and the others stay", async () => {
  const { start, change } = await phone("settings-parts")
  change("geofencing", { radius: null, visit_start: false })
  change("live_location", null)
  const first = start()
  await first.loadAndSaveSettings()
  expect(first).toMatchObject({ radius: 350, isGeofencingEnabledOnStartVisit: false })
  expect(first.salesSetting.currency).toBe("JOD")

  change("geofencing", { radius: 90 })
  await first.loadAndSaveSettings()
  change("geofencing", null)
  change("sales", { currency: "USD" })
  const second = start()
  await second.loadAndSaveSettings()
  expect(second).toMatchObject({ radius: 90, isGeofencingEnabledOnStartVisit: false })
  expect(second.salesSetting.currency).toBe("USD")
})

test("a start with neither stored settings nor an answer goes on with the defaults", async () => {
  const { world, start } = await phone("settings-none")
  world.fail({ call: "GET /sso/settings", status: 500 })
  const settings = start()
  await settings.loadAndSaveSettings()
  expect(settings).toMatchObject({ isGeofencingEnabled: true, radius: 350, salesSetting: {} })
  await settings.loadAndSaveSettings()
  expect(settings.salesSetting.currency).toBe("JOD")
})

test("a release check shows at the next start, and one that fails changes nothing", async () => {
  const { world, start } = await phone("release")
  const settings = start()
  await settings.getReleaseStatus()
  expect(settings.releaseStatus).toEqual({})

  world.tables.releases.put({ _id: world.tables.releases.slice()[0]!._id, expired: true, expires_on: 5 })
  await settings.setReleaseStatus()
  expect(settings.releaseStatus).toEqual({})
  world.fail({ call: "POST /sso/release-control", status: 500 })
  await settings.setReleaseStatus()
  await settings.getReleaseStatus()
  expect(settings.releaseStatus).toMatchObject({ expired: true, is_severe: false, expires_on: 5 })
  expect(world.calls("POST /sso/release-control")[0]?.body).toMatchObject({
    app: "orvantapro",
    company_namespace: ["release"],
  })

  // A representative who was locked out and has updated can work without another start.
  world.tables.releases.put({ _id: world.tables.releases.slice()[0]!._id, expired: false })
  await settings.setReleaseStatus()
  expect(settings.releaseStatus.expired).toBe(false)

  await new RealeaseHelper().createOrUpdateRealeaseStatus({ expired: false })
  await settings.getReleaseStatus()
  expect(settings.releaseStatus).toMatchObject({ expired: false, expires_on: null })
})

test("the live tracking follows the switch without network, and the back office hears of it later", async () => {
  const { world, start } = await phone("tracking")
  world.fail({ call: "POST /sales/events-log", status: 503 })
  const settings = start()
  await settings.changeLiveTrackingState(true)
  expect(settings.isLocationMonitoringEnabled).toBe(true)
  expect(
    database()
      .list("UnSynced")
      .map(({ type }) => type),
  ).toEqual(["events-log"])
})

test("the live tracking that was switched off without network stays off, until the back office knows", async () => {
  const { world, start } = await phone("tracking-off")
  const { representativeStore } = start().rootStore
  await representativeStore.getCurrentData()
  expect(representativeStore.repData.location_monitoring).toBe(true)
  world.fail({ call: "POST /sales/events-log", lose: "request" })
  await representativeStore.rootStore.settingsStore.changeLiveTrackingState(false)

  const { rootStore } = start()
  const isFollowed = () => rootStore.settingsStore.isLocationMonitoringEnabled
  await rootStore.representativeStore.getAndUpdateCurrentRepData()
  expect(isFollowed()).toBe(false)
  await rootStore.representativeStore.getCurrentData()
  expect(isFollowed()).toBe(false)
  await rootStore.synchronizationStore.syncUnsycedRequests()
  expect(database().list("UnSynced").length).toBe(0)
  await rootStore.representativeStore.getCurrentData()
  expect(isFollowed()).toBe(false)
})

test("the live tracking is as it was last switched, whichever answer comes first", async () => {
  const { world, start } = await phone("tracking-twice")
  world.fail({ call: "POST /sales/events-log", delayMs: 50 })
  const settings = start()
  await Promise.all([settings.changeLiveTrackingState(true), settings.changeLiveTrackingState(false)])
  expect(settings.isLocationMonitoringEnabled).toBe(false)
})

test("the live tracking that is switched off while the profile comes stays off", async () => {
  const { start } = await phone("tracking-meanwhile")
  const { representativeStore, settingsStore } = start().rootStore
  await representativeStore.getCurrentData()
  expect(settingsStore.isLocationMonitoringEnabled).toBe(true)
  const { api } = representativeStore.environment
  const ask = api.getCurrentUserData.bind(api)
  jest.spyOn(api, "getCurrentUserData").mockImplementation(async () => {
    const answer = await ask()
    await settingsStore.changeLiveTrackingState(false)
    return answer
  })
  await representativeStore.getCurrentData()
  expect(settingsStore.isLocationMonitoringEnabled).toBe(false)
})

test("the width of receipts outlasts a restart", async () => {
  const { start } = await phone("paper")
  await start().setPrinterWidth(400)
  paper.widthDots = 576
  const settings = start()
  await settings.getPrinterPaperWidth()
  expect([settings.printerWidth, paper.widthDots]).toEqual([400, 400])
  expect(database().get("Others", "others")).toMatchObject({ nearBy: false, setup: false })
})
