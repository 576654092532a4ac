import { expect, test } from "@playwright/test"
import { control, expectToast, type Lang, openMenu, received, signIn, startDay, texts } from "../steps"
import { addProduct, inBasket, press } from "./steps"

for (const lang of ["en", "ar"] as Lang[]) {
  const { appDrawer, netInfo, salesOrderCartScreen, salesOrderScreen } = texts[lang]
  const { SalesScreen, SalesTransferScreen } = texts[lang]

  test(`the van is loaded once, whatever fails around it (${lang})`, async ({ page, context }) => {
    const namespace = `load-${lang}-${Date.now()}`
    await signIn(page, { namespace, lang })
    await startDay(page, lang)
    await openMenu(page, lang)
    await page.locator("button[href]", { hasText: appDrawer.sales }).click()
    await page.getByRole("button", { name: SalesScreen.salesActivity.transfers.title }).last().click()
    await page.getByRole("button", { name: SalesTransferScreen.loadUnload }).click()
    await press(page, SalesTransferScreen.load)
    await addProduct(page, lang, 0, { unit: "Box", quantity: 2 })
    await inBasket(page, lang).click()

    // A transfer doesn't wait in the queue: without a network, it fails.
    await context.setOffline(true)
    await press(page, salesOrderScreen.load)
    await expectToast(page, netInfo.poorConnection)
    await context.setOffline(false)

    await control(page, namespace, "POST faults", { call: "POST /sales/transfer", lose: "answer" })
    await control(page, namespace, "POST faults", { call: "GET /sales/inventory", status: 500, times: 0 })
    await press(page, salesOrderScreen.load)
    await expect.poll(() => received(page, namespace, "POST /sales/transfer")).toMatchObject([{ times: 1 }])
    await expectToast(page, netInfo.poorConnection)
    await press(page, salesOrderScreen.load)
    await expectToast(page, salesOrderCartScreen.orderSent)
    await expect(inBasket(page, lang)).toContainText("0.000")
    await expect
      .poll(() => received(page, namespace, "POST /sales/transfer"))
      .toMatchObject([{ times: 2, body: { type: "load", variants: [{ qty: 2, base_unit_qty: 24 }] } }])
  })
}
