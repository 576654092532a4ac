import { expect, type Page, test } from "@playwright/test"
import {
  control,
  expectToast,
  type Lang,
  openMenu,
  signIn,
  startDay,
  takePhoto,
  texts,
  untilPressable,
} from "../steps"

/** Signs in at a new company and opens the menu. */
const begin = async (page: Page, company: string, lang: Lang = "en") => {
  const namespace = `${company}-${lang}-${Date.now()}`
  await signIn(page, { namespace, lang })
  await startDay(page, lang)
  await openMenu(page, lang)
  return namespace
}
const openSettings = (page: Page, lang: Lang) =>
  page.getByRole("button", { name: texts[lang].appDrawer.settings }).click()
const openProfile = (page: Page) => page.getByRole("link", { name: "Layla Haddad" }).click()

for (const lang of ["en", "ar"] as const) {
  const other = lang === "en" ? "ar" : "en"
  const names = { en: "English", ar: "العربـيـة" }
  const { common, netInfo, photoScreen, profile, settingsScreen } = texts[lang]

  test(`settings: the language, the width of receipts, a full sync (${lang})`, async ({ page, context }) => {
    await begin(page, "settings", lang)
    await openSettings(page, lang)

    const width = page.getByRole("button", { name: settingsScreen.printerSettings })
    await expect(width).toContainText("576")
    await width.click()
    const slide = async (to: "start" | "end") => {
      await untilPressable(page.getByRole("slider"))
      const { x, y, width, height } = (await page.getByRole("slider").boundingBox())!
      const isToRight = (to === "end") === (lang === "en")
      await page.mouse.move(x + width / 2, y + height / 2)
      await page.mouse.down()
      await page.mouse.move(isToRight ? x + width + 20 : x - 20, y + height / 2, { steps: 20 })
      await page.mouse.up()
    }
    await slide("end")
    await expect(page.getByRole("slider")).toHaveAttribute("aria-valuenow", "830")
    await page.getByRole("button", { name: common.close }).click()
    await expect(width).toContainText("576")
    await width.click()
    await slide("start")
    await page.getByRole("button", { name: common.save }).click()
    await expect(width).toContainText("200")

    await context.setOffline(true)
    await page.getByRole("button", { name: settingsScreen.fullSyncSales }).click()
    await expectToast(page, netInfo.poorConnection)
    await context.setOffline(false)

    await page.getByRole("button", { name: names[other] }).click()
    await page.getByRole("button", { name: common.cancel }).click()
    await expect(width).toBeVisible()
    await page.getByRole("button", { name: names[other] }).click()
    await page.getByRole("button", { name: common.confirm }).click()
    await expect(page.locator("html")).toHaveAttribute("dir", other === "ar" ? "rtl" : "ltr")
    await openMenu(page, other)
    await openSettings(page, other)
    const after = page.getByRole("button", { name: texts[other].settingsScreen.printerSettings })
    await expect(after).toContainText("200")
    await expect(page.getByRole("button", { name: names[lang] })).toBeVisible()
  })

  test(`profile: a new photo, and one that the back office refuses (${lang})`, async ({ page }) => {
    const namespace = await begin(page, "profile", lang)
    await openProfile(page)
    const changePhoto = async () => {
      await page.getByRole("button", { name: photoScreen.takePhoto }).click()
      await takePhoto(page, lang)
      await page.getByRole("button", { name: common.confirm }).click()
    }
    const picture = page.locator("img[src^='blob:']").last()

    await changePhoto()
    await expectToast(page, profile.userPhotoUpdated)
    await expect(picture).toBeVisible()
    const shown = await picture.getAttribute("src")

    await control(page, namespace, "POST faults", { call: "PUT /sales/rep/*", status: 400 })
    await changePhoto()
    await expectToast(page, profile.userPhotoUpdateError)
    await expect(picture).toHaveAttribute("src", shown!)
  })
}

test("who refuses the camera stays on his profile as it was", async ({ page }) => {
  await page.addInitScript(() => {
    const query = navigator.permissions.query.bind(navigator.permissions)
    navigator.permissions.query = async (asked) =>
      `${asked.name}` === "camera" ? ({ state: "denied" } as PermissionStatus) : query(asked)
    navigator.mediaDevices.getUserMedia = () => {
      document.title = "refused"
      return Promise.reject(new DOMException("", "NotAllowedError"))
    }
  })
  await begin(page, "profile")
  await openProfile(page)
  const card = page.getByRole("heading", { name: "Layla Haddad" }).locator("..")
  // Both appear a moment later than the name.
  await expect(card.locator("img")).toBeVisible()
  await expect(card.getByText("Driving licence")).toBeVisible()
  const before = await card.innerHTML()
  await page.getByRole("button", { name: texts.en.photoScreen.takePhoto }).click()
  await expect(page).toHaveTitle("refused")
  await expect(page.getByRole("button", { name: texts.en.photoScreen.takePhoto })).toHaveCount(1)
  expect(await card.innerHTML()).toBe(before)
})
