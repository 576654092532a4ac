import { expect, test } from "@playwright/test"
import { control, type Lang, signIn, startDay, texts } from "./steps"

for (const lang of ["en", "ar"] as Lang[]) {
  test(`the working day counts its hours, and closes when its time is over (${lang})`, async ({ page }) => {
    const { mapViewScreen } = texts[lang]
    await page.clock.install()
    await signIn(page, { namespace: `day-hours-${lang}`, lang })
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

test("an expired version can't be worked with, and an older one says until when it can", async ({ page }) => {
  const namespace = `home-version-${Date.now()}`
  const { mapViewScreen } = texts.en
  await signIn(page, { namespace })
  await startDay(page)
  const { data } = await control(page, namespace, "GET data/releases")
  const decide = async (release: object, notice: string) => {
    await control(page, namespace, `PUT data/releases/${data[0]._id}`, release)
    // What a start learns shows from the next one on.
    await expect(async () => {
      await page.reload()
      await expect(page.getByText(notice)).toBeVisible({ timeout: 4000 })
    }).toPass()
  }

  const recommended = `${mapViewScreen.recommendedMessage}05/03/2027`
  await decide(
    { expired: false, is_severe: true, expires_on: Date.parse("2027-03-05T12:00:00Z") },
    recommended,
  )
  await page.getByRole("button", { name: mapViewScreen.Dismiss }).click()
  await expect(page.getByText(mapViewScreen.recommendedMessage)).toHaveCount(0)

  await decide({ expired: true }, mapViewScreen.updateMessage)
  await expect(page.getByRole("button", { name: mapViewScreen.Dismiss })).toHaveCount(0)
})
