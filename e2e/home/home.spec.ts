import { expect, test } from "@playwright/test"
import {
  answer,
  control,
  type Lang,
  openApp,
  openMenu,
  recordsOf,
  signIn,
  startDay,
  submitSignIn,
  texts,
} from "../steps"

for (const lang of ["en", "ar"] as Lang[]) {
  test(`the working day counts its hours, and closes when its time is over (${lang})`, async ({ page }) => {
    const { mapViewScreen } = texts[lang]
    await page.clock.install()
    const namespace = `day-hours-${lang}`
    await openApp(page, lang)
    // After an earlier run of this test, the day would be running already.
    await control(page, namespace, "POST reset")
    await submitSignIn(page, { namespace, lang })
    await startDay(page, lang)
    await page.clock.runFor(1000)
    await expect(page.getByText("00:00", { exact: true })).toBeVisible()

    await page.clock.fastForward("01:30:00")
    await expect(page.getByText("01:30", { exact: true })).toBeVisible()

    // The day goes on after a restart, and until two in the morning.
    await page.reload()
    await expect(page.getByText("01:30", { exact: true })).toBeVisible()
    await page.clock.fastForward("27:00:00")
    await expect(page.getByRole("button", { name: mapViewScreen.StartDay, exact: true })).toBeVisible()
  })
}

test("an older version says until when it can be worked with, and an expired one can't be", async ({
  page,
}) => {
  const namespace = "home-version"
  const { mapViewScreen } = texts.en
  await openApp(page)
  const [release] = await recordsOf(page, namespace, "releases")
  const decide = (decision: object) => control(page, namespace, `PUT data/releases/${release._id}`, decision)
  /** A start fetches the decision, and the next start shows it. */
  const restart = async () => {
    const learned = page.waitForResponse(/release-control/)
    await page.reload()
    await learned
  }

  await decide({ expired: false, is_severe: true, expires_on: Date.parse("2027-03-05T12:00:00Z") })
  await submitSignIn(page, { namespace })
  await startDay(page)
  await decide({ expired: true })
  await restart()
  await expect(page.getByText(`${mapViewScreen.recommendedMessage}05/03/2027`)).toBeVisible()
  await page.getByRole("button", { name: mapViewScreen.Dismiss }).click()
  await expect(page.getByText(mapViewScreen.recommendedMessage)).toHaveCount(0)

  await expect(async () => {
    await page.reload()
    await expect(page.getByText(mapViewScreen.updateMessage)).toBeVisible({ timeout: 10_000 })
  }).toPass()
  await expect(page.getByRole("button", { name: mapViewScreen.Dismiss })).toHaveCount(0)

  // After the update the work goes on at once.
  await decide({ expired: false, is_severe: false })
  await restart()
  await expect(page.getByText(mapViewScreen.updateMessage)).toHaveCount(0)
})

test("a client is chosen among those near by", async ({ page }) => {
  const [namespace, lang] = ["home-near-by", "ar"] as const
  const { common, mapViewScreen } = texts[lang]
  await openApp(page, lang)
  await control(page, namespace, "POST reset", { clients: 3 })
  const clients = await recordsOf(page, namespace, "clients")
  // One where the representative is, the others 200 m to the west and to the east.
  for (const [index, east] of [0, -0.002, 0.002].entries()) {
    const place = { lat: 31.9539, lng: 35.9106 + east }
    await control(page, namespace, `PUT data/clients/${clients[index]._id}`, place)
  }
  await submitSignIn(page, { namespace, lang })
  await startDay(page, lang)
  const nearBy = page.getByRole("switch", { name: mapViewScreen.nearByClient })
  await nearBy.click()
  await answer(page, common.continue)
  await expect(nearBy).toBeChecked()

  // From further away they are one circle. Pressed, it opens, and the next press meets the one in the middle.
  await page.reload()
  await expect(nearBy).toBeChecked()
  const callout = page.getByRole("button", { name: clients[0].name })
  await expect(async () => {
    await page.touchscreen.tap(195, 422)
    await expect(callout).toBeVisible({ timeout: 1500 })
  }).toPass()
  await callout.click()
  await expect(page.getByRole("link", { name: clients[0].name })).toHaveCount(2)
  await expect(page.getByRole("button", { name: mapViewScreen.startVisit })).toBeVisible()
  await expect(callout).toHaveCount(0)
})

test("the way is recorded wherever the application opens", async ({ page }) => {
  const namespace = "home-elsewhere"
  const { appDrawer } = texts.en
  await signIn(page, { namespace })
  await startDay(page)
  await openMenu(page)
  await page.getByRole("button", { name: appDrawer.calendar }).click()
  const positions = page.waitForRequest(/live-location/)
  await page.reload()
  await positions
  await expect(page.getByText(texts.en.mapViewScreen.searchClients)).toBeHidden()
})
