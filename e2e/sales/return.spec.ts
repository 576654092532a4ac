import { expect, type Page, test } from "@playwright/test"
import { answer, type Lang, received, recordsOf, signIn, startDay, texts } from "../steps"
import { inBasket, permit, press, product, startVisit, visitClient } from "./steps"

const returnsOf = async (page: Page, namespace: string) =>
  (
    await received<{ total: number; return_items: object[] }>(page, namespace, "POST /sales/fullinvoices")
  ).map(({ body, times }) => ({ ...body, times }))

for (const lang of ["en", "ar"] as Lang[]) {
  const { activityItemCard, common, invoiceReturnScreen, returnScreen, salesOrderScreen } = texts[lang]
  const { ClientInvoiceDetailsScreen, salesOrderCartScreen, salesOrderVariantsScreen } = texts[lang]

  test(`what comes back has a reason, whichever variant it is (${lang})`, async ({ page }) => {
    const { namespace, client } = await visitClient(page, "reason", lang)
    await permit(page, namespace, { rep_can_skip_return_reason: false })
    await signIn(page, { namespace, lang })
    await startVisit(page, client, lang)
    await page.getByRole("button", { name: activityItemCard.invoiveAndReturn }).first().click()
    await press(page, invoiceReturnScreen.return)
    await product(page, lang, 0).click()
    await press(page, salesOrderVariantsScreen.addReturnReason)
    await page.getByRole("radio", { name: lang === "ar" ? "تالف" : "Damaged" }).click()
    await press(page, common.submit)
    await page.getByRole("radio", { name: "1 kg" }).click()
    await page.getByRole("button", { name: salesOrderScreen.addToBasket }).click()
    await inBasket(page, lang).click()
    await press(page, salesOrderScreen.checkout)
    await press(page, common.submit)
    await answer(page, salesOrderCartScreen.sendNow)
    await expect(page.getByText(invoiceReturnScreen.returnSuccess)).toBeVisible()

    const [reason] = (await recordsOf(page, namespace, "returnReasons")).slice(1)
    await expect
      .poll(() => returnsOf(page, namespace))
      .toMatchObject([
        { times: 1, return_items: [{ return_reason: reason._id, variant: { variant_name: "1 kg" } }] },
      ])
  })

  test(`a part of a box comes back at the price paid, and only once (${lang})`, async ({ page }) => {
    const namespace = `part-${lang}-${Date.now()}`
    await signIn(page, { namespace, lang })
    await startDay(page, lang)
    const [client] = await recordsOf(page, namespace, "clients")
    await page.evaluate(`(async () => {
      await stores.mapStore._updateSelectedClient("${client._id}")
      navigationRef.navigate("clientBalanceScreen")
    })()`)
    const openTea = async () => {
      await page.getByRole("link", { name: "INV-101-13" }).click()
      await press(page, common.moreOptions)
      await page.getByRole("menuitem", { name: ClientInvoiceDetailsScreen.return, exact: true }).click()
      await page.getByRole("checkbox", { name: /Sage tea|شاي بالميرمية/ }).click()
    }
    await openTea()
    await page.getByRole("radio", { name: "Piece X12" }).click()
    const quantity = page.getByRole("textbox")
    // No more can be returned than was bought.
    await quantity.fill("100")
    await quantity.blur()
    await expect(quantity).toHaveValue("12")
    await quantity.fill("5")
    await press(page, common.save)
    await expect(page.getByText("JOD -9.860")).toBeVisible()
    await press(page, returnScreen.return)
    await answer(page, common.ok)
    await expect(page.getByText(invoiceReturnScreen.returnSuccess)).toBeVisible()

    await openTea()
    await expect(page.getByRole("radio")).toHaveCount(1)
    await expect(page.getByRole("radio", { name: "Piece X7" })).toBeVisible()
    await expect
      .poll(() => returnsOf(page, namespace))
      .toMatchObject([{ times: 1, total: -9860, return_items: [{ qty: 5, returned_from_item_index: 1 }] }])
  })
}
