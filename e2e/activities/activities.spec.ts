import { expect, type Page, test } from "@playwright/test"
import {
  beginVisitOf,
  cutBackOffice,
  endVisit,
  expectToast,
  type Lang,
  openApp,
  received,
  recordsOf,
  signIn,
  startDay,
  takePhoto,
  texts,
} from "../steps"

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true })
const serverId = expect.stringMatching(/^[\da-f]{24}$/)

/** Begins a visit of the first client, in a new company. */
const visitClient = async (page: Page, journey: string, lang: Lang) => {
  const namespace = `activities-${journey}-${lang}-${Date.now()}`
  await openApp(page, lang)
  const [client] = await recordsOf(page, namespace, "clients")
  await page.context().setGeolocation({ latitude: client.lat, longitude: client.lng })
  await signIn(page, { namespace, lang })
  await startDay(page, lang)
  await beginVisitOf(page, client.name, lang)
  await expect.poll(() => received(page, namespace, "POST /sales/visit")).toHaveLength(1)
  return { namespace, client }
}

/**
 * Closes and reopens the application, as after the phone has ended it. The browser needs the network to load
 * the page, so only the back office is cut off meanwhile.
 */
const restart = async (page: Page, lang: Lang, client: string) => {
  const context = page.context()
  const regainBackOffice = await cutBackOffice(page)
  await page.close()
  await context.setOffline(false)
  const reopened = await context.newPage()
  await reopened.goto("/")
  await expect(reopened.getByRole("timer")).toBeVisible()
  await context.setOffline(true)
  await regainBackOffice()
  await reopened.getByRole("link", { name: client }).last().click()
  await expect(button(reopened, texts[lang].activitiesTab.endVisit)).toBeVisible()
  return reopened
}

const addPhoto = async (page: Page, lang: Lang, place = 0) => {
  await button(page, texts[lang].workRequests.takePicture).nth(place).click()
  await takePhoto(page, lang)
  await button(page, texts[lang].common.confirm).click()
}

test("five photos and a note that are recorded offline outlive a restart and arrive once", async ({
  page,
}) => {
  const { activityItemCard, clientScreen, common, note, photoScreen } = texts.en
  const { namespace, client } = await visitClient(page, "photos", "en")
  await page.context().setOffline(true)
  await button(page, activityItemCard.note).click()
  await page.getByRole("textbox").fill("The cooler is empty.\nHe orders by Thursday. ")
  await button(page, common.submit).click()
  await expectToast(page, note.noteSubmitted)

  await page.getByRole("tab", { name: clientScreen.jobs }).click()
  await button(page, "Store visit").click()
  await page.getByRole("button", { name: "Photo of the shelf" }).click()
  for (let count = 0; count < 5; count++) await addPhoto(page, "en")
  await page.getByRole("textbox").fill("Shelf")
  await button(page, common.submit).click()
  await expectToast(page, photoScreen.photoSubmitted)

  const reopened = await restart(page, "en", client.name)
  await reopened.getByRole("tab", { name: clientScreen.jobs }).click()
  await button(reopened, "Store visit").click()
  await expect(reopened.getByRole("img", { name: common.done })).toBeVisible()
  await reopened.context().setOffline(false)
  const photos = () => received<{ media: string[] }>(reopened, namespace, "POST /sales/activity-photo")
  await expect.poll(photos).toEqual([
    expect.objectContaining({
      times: 1,
      body: expect.objectContaining({ caption: "Shelf", job: true, media: Array(5).fill(serverId) }),
    }),
  ])
  expect(await received(reopened, namespace, "POST /sales/activity-note")).toEqual([
    expect.objectContaining({
      times: 1,
      body: expect.objectContaining({ content: "The cooler is empty.\nHe orders by Thursday. " }),
    }),
  ])
  const files = (await recordsOf(reopened, namespace, "media")).filter(({ _id }: { _id: string }) => _id)
  const sizes = await Promise.all(
    files.map(async ({ publicUrl }: { publicUrl: string }) => (await reopened.request.get(publicUrl)).body()),
  )
  expect(sizes.filter(({ length }) => length > 5000).length).toBeGreaterThanOrEqual(5)
})

test("the work is photographed before and, after a restart, after it", async ({ page }) => {
  const { activityItemCard, beforeAfterScreen, common } = texts.ar
  const { namespace, client } = await visitClient(page, "before-after", "ar")
  await page.context().setOffline(true)
  await button(page, activityItemCard.task).click()
  await expect(button(page, texts.ar.workRequests.takePicture).nth(1)).toBeDisabled()
  await addPhoto(page, "ar")
  await button(page, common.submit).click()
  await expect(page.getByText(beforeAfterScreen.emptyBeforeAfterProblem)).toBeVisible()

  const reopened = await restart(page, "ar", client.name)
  await button(reopened, activityItemCard.task).click()
  await addPhoto(reopened, "ar", 1)
  await button(reopened, common.submit).click()
  await expectToast(reopened, beforeAfterScreen.beforeAfterSubmitted)
  await reopened.context().setOffline(false)
  type Task = { start_time: number; end_time: number }
  const tasks = () => received<Task>(reopened, namespace, "POST /sales/activity-task")
  await expect.poll(tasks).toEqual([
    expect.objectContaining({
      times: 1,
      body: expect.objectContaining({ start_media: [serverId], end_media: [serverId] }),
    }),
  ])
  const [{ body } = { body: { start_time: 0, end_time: 0 } }] = await tasks()
  expect(body.end_time).toBeGreaterThan(body.start_time)
  await button(reopened, activityItemCard.task).click()
  await expect(reopened.getByRole("button", { name: common.delete })).toHaveCount(0)
})

test("product files are downloaded once and shown without network, also in the next visit", async ({
  page,
}) => {
  const { assignefProductsMedia, clientScreen, common } = texts.en
  const { namespace, client } = await visitClient(page, "files", "en")
  const openFiles = () => button(page, clientScreen.BrowseMedia).click()
  const open = page.getByRole("button", { name: `${common.open} ` })
  await openFiles()
  await button(page, assignefProductsMedia.downloadAll).click()
  await expect(open).toHaveCount(2)

  await page.context().setOffline(true)
  const [shown] = await Promise.all([page.waitForEvent("popup"), open.first().click()])
  expect(shown.url()).toMatch(/^blob:/)
  await shown.close()
  await expect(page.getByRole("img", { name: common.done })).toHaveCount(1)

  await page.context().setOffline(false)
  await Promise.all([page.waitForEvent("popup"), open.last().click()])
  await expect.poll(() => received(page, namespace, "POST /sales/clicks")).toHaveLength(1)
  await page.bringToFront()
  await button(page, common.back).click()
  await endVisit(page)
  await beginVisitOf(page, client.name)
  await openFiles()
  await expect(open).toHaveCount(2)
  await expect(page.getByRole("img", { name: common.done })).toHaveCount(0)

  await page.evaluate(() => caches.delete("documents"))
  await open.first().click()
  await expectToast(page, assignefProductsMedia.fileGone)
  await page
    .getByRole("button", { name: `${common.download} ` })
    .last()
    .click()
  await expect(open).toHaveCount(2)
})

test("a reminder with a photo is written, and its last change offline arrives with the photo in place", async ({
  page,
}) => {
  const { clientScreen, common, reminderScreen } = texts.en
  const { namespace } = await visitClient(page, "reminders", "en")
  const openReminders = () => page.getByRole("button", { name: reminderScreen.reminders }).click()
  const reminders = async () =>
    (await recordsOf(page, namespace, "reminders")).filter(({ sync_id }: { sync_id: string }) =>
      /^(?!0{8})/.test(sync_id),
    )
  const pickDay = async (name: string) => {
    await page.getByRole("button", { name }).click()
    await button(page, common.confirm).click()
  }

  await openReminders()
  await button(page, reminderScreen.addReminder).click()
  await button(page, common.save).click()
  await expect(page.getByText(reminderScreen.fillRequiredFields)).toBeVisible()
  await page.getByRole("textbox", { name: reminderScreen.title }).fill("Bring the contract")
  await page.getByRole("textbox", { name: reminderScreen.content }).fill("Two copies")
  await pickDay(reminderScreen.dateFrom.trim())
  await pickDay(reminderScreen.dateTo.trim())
  await page.getByRole("button", { name: `${reminderScreen.photo} ` }).click()
  await takePhoto(page)
  await button(page, common.confirm).click()
  await button(page, common.save).click()

  await expect.poll(reminders).toEqual([expect.objectContaining({ cover_photo: [serverId] })])
  const [{ cover_photo }] = await reminders()
  const card = page.getByRole("button", { name: "Bring the contract" })
  await expect(card).toBeVisible()

  await page.context().setOffline(true)
  const rename = async (from: string, to: string) => {
    await page.getByRole("button", { name: from }).first().click()
    await page.getByRole("textbox", { name: reminderScreen.title }).fill(to)
    await button(page, common.save).click()
    await expect(page.getByRole("button", { name: to }).first()).toBeVisible()
  }
  await rename("Bring the contract", "Bring the new contract")
  await rename("Bring the new contract", "Bring the signed contract")
  await page.context().setOffline(false)
  await expect
    .poll(reminders)
    .toEqual([
      expect.objectContaining({ name: "Bring the signed contract", content: "Two copies", cover_photo }),
    ])
  await button(page, common.back).click()
  await expect(page.getByText(clientScreen.remindersHintSecondTerm).first()).toBeVisible()
})
