import { expect, test } from "@playwright/test"
import {
  control,
  cutBackOffice,
  expectToast,
  type Lang,
  openApp,
  received,
  takePhoto,
  texts,
  untilPressable,
} from "../steps"
import { visit } from "./visit"

for (const lang of ["en", "ar"] as Lang[]) {
  const { activitiesTab, activityItemCard, auditScreen, common, inventoryScreen } = texts[lang]
  const { productSelection, storeCheckScreen } = texts[lang]

  test(`products are counted without a network, and arrive with their photo (${lang})`, async ({ page }) => {
    const namespace = `audit-${lang}-${Date.now()}`
    await visit(page, lang, namespace)
    const button = (name: string) => page.getByRole("button", { name, exact: true })
    const goOnline = await cutBackOffice(page)
    await button(activityItemCard.audit).click()
    // The first step back closes only the list of categories.
    await page.getByRole("button", { expanded: false }).click()
    await expect(page.getByRole("menu")).toBeVisible()
    await page.goBack()
    await expect(page.getByRole("menu")).toHaveCount(0)
    await button(common.search).last().click()
    await page.getByRole("searchbox").fill("LAB")
    await page
      .getByRole("link")
      .filter({ hasText: /Labneh|لبنة/ })
      .first()
      .click()

    const field = (name: string) => page.getByRole("textbox", { name }).first()
    await field(inventoryScreen.shelfQty).fill("١٢")
    await field(inventoryScreen.shelfPrice).fill("7٫25")
    await button(auditScreen.addPhoto).first().click()
    await takePhoto(page, lang)
    await button(common.confirm).last().click()
    // The second press of a double press hits the button that sends the whole audit.
    const { x = 0, y = 0 } = (await button(common.save).boundingBox()) ?? {}
    await button(common.save).click()
    await page.waitForTimeout(150)
    await page.mouse.click(x + 10, y + 10)
    await expect(page.getByText(storeCheckScreen.completed)).toBeVisible()

    await button(common.back).last().click()
    await button(activitiesTab.endVisit).click()
    await expect(page.getByText(activitiesTab.youHaveAnOpenAudit)).toBeVisible()
    await button(activityItemCard.audit).click()
    await page.getByRole("button", { name: common.submit }).click()
    await expect(page.getByText(auditScreen.auditSubmited)).toBeVisible()

    await goOnline()
    const calls = () => received<{ audits: object[] }>(page, namespace, "POST /sales/activity-audit")
    await expect.poll(calls, { timeout: 60_000 }).toHaveLength(1)
    const [call] = await calls()
    const photo = expect.stringMatching(/^http/)
    expect(call?.body.audits).toMatchObject([{ inventories: [{ shelf_qun: 12, shelf_price: 7.25, photo }] }])
  })

  test(`a client's use of a product is told and sent (${lang})`, async ({ page }) => {
    const namespace = `status-${lang}-${Date.now()}`
    await visit(page, lang, namespace)
    await page.getByRole("button", { name: activityItemCard.itemSelection }).click()
    await page.getByRole("button", { name: productSelection.selectProduct }).click()
    await page.getByRole("searchbox").fill("lab")
    await page
      .getByRole("button", { name: lang === "ar" ? /لبنة/ : /Labneh/ })
      .first()
      .click()
    await page.getByRole("radio", { name: productSelection.current_user }).click()
    await page.getByRole("textbox", { name: productSelection.feedBack }).fill("12")
    await page.getByRole("button", { name: productSelection.add, exact: true }).click()
    await expect(page.getByRole("dialog")).toHaveCount(0)
    await expect(page.getByText(productSelection.current_user)).toBeVisible()
    await page.getByRole("button", { name: common.submit }).click()
    await expectToast(page, productSelection.submitted)
    await expect.poll(() => received(page, namespace, "POST /sales/activity-item-status")).toHaveLength(1)
  })
}

test("a long list that another screen covers draws no further rows, and stays where it was", async ({
  page,
}) => {
  const namespace = `covered-${Date.now()}`
  await openApp(page)
  await control(page, namespace, "POST reset", { products: 2000 })
  await visit(page, "en", namespace)
  await page.getByRole("button", { name: texts.en.activityItemCard.audit }).click()
  const rows = page.getByRole("link")
  const shown = () =>
    rows.evaluateAll((all) => {
      const isShown = ({ top }: DOMRect) => top > 100 && top < innerHeight
      return all.filter((row) => isShown(row.getBoundingClientRect())).map((row) => row.textContent)
    })
  await untilPressable(rows.first())
  await page.mouse.move(195, 500)
  await page.mouse.wheel(0, 20_000)
  await page.waitForTimeout(300)
  const before = (await shown()).sort()
  await page.mouse.click(195, 500)
  await expect(page.getByRole("textbox", { name: texts.en.inventoryScreen.shelfQty }).first()).toBeVisible()
  await page.getByRole("button", { name: texts.en.common.back }).last().click()
  await expect.poll(async () => (await shown()).sort()).toEqual(before)
  expect(await rows.count()).toBeLessThan(50)
})
