import { expect, type Page, test } from "@playwright/test"
import { ar } from "../app/i18n/ar"
import { en } from "../app/i18n/en"

const openGallery = (page: Page, section: string, lang = "en") =>
  page.goto(`/?${new URLSearchParams({ gallery: section, lang })}`)

/** A slow pull from the middle of an element, so that no speed is left at its end. */
const pull = async (page: Page, label: string, distance: number) => {
  const box = await page.getByText(label).boundingBox()
  if (!box) throw new Error(`${label} isn't on the page`)
  const [x, y] = [195, box.y + box.height / 2]
  await page.mouse.move(x, y)
  await page.mouse.down()
  await page.mouse.move(x + distance, y, { steps: 20 })
  await page.mouse.up()
}

test("fast typing in a list of 5,000 options loses no key", async ({ page }) => {
  await openGallery(page, "Picker")
  await page.getByRole("button", { name: "One of 5,000" }).click()
  const search = page.getByRole("searchbox")
  await search.click()
  await page.keyboard.type("client 4321")
  await expect(search).toHaveValue("client 4321")
  await page.getByRole("radio", { name: "Client 4321" }).click()

  // The choice outlives the search that found it.
  await search.fill("")
  await expect(page.getByText("Client 1", { exact: true })).toBeVisible()
  await page.getByRole("button", { name: "Submit" }).click()
  await expect(page.getByRole("dialog")).toHaveCount(0)
  await expect(page.getByText("Client 4321")).toBeVisible()
})

for (const { lang, texts, line, away } of [
  { lang: "en", texts: en, line: "Basket line 1", away: -1 },
  { lang: "ar", texts: ar, line: "سطر السلة 1", away: 1 },
]) {
  test(`a row is swiped away from its end (${lang})`, async ({ page }) => {
    await openGallery(page, "Swipe to delete", lang)
    const row = page.getByText(line)
    const closed = await row.boundingBox()
    await pull(page, line, away * 40)
    await expect.poll(() => row.boundingBox()).toEqual(closed)

    await pull(page, line, away * 100)
    await page.getByRole("button", { name: texts.common.delete }).first().click()
    await expect(row).toHaveCount(0)
  })
}
