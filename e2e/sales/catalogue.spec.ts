/*
 * Puts products into the basket through the catalogue: by barcode, up to the limits of van and
 * credit, and while the store is still busy. The helpers from ./steps prepare a client in a fresh
 * namespace, and sign-in has to use that same namespace. Some steps bypass the screen and run in
 * the page against the application's stores, either to reach a state quickly or to hold it still.
 * The basket's sum and the count on each product tell whether an add has arrived.
 */
import { expect, test } from "@playwright/test"
import { control, type Lang, signIn, startDay, texts } from "../steps"
import { inBasket, press, product, startVisit, visitClient } from "./steps"

for (const lang of ["en", "ar"] as Lang[]) {
  const { activityItemCard, common, formDetails, invoiceReturnScreen, salesOrderScreen } = texts[lang]
  const { salesOrderVariantsScreen, SalesTransferScreen } = texts[lang]

  test(`a scanned product is in the basket with two more taps (${lang})`, async ({ page }) => {
    const { namespace, client } = await visitClient(page, "scan", lang)
    await signIn(page, { namespace, lang })
    await startVisit(page, client, lang)
    await page.getByRole("button", { name: activityItemCard.salesOrder }).first().click()

    await page.getByRole("button", { name: formDetails.scanBarcode }).click()
    // The scan must fill in the search by itself; no typing follows before the product is chosen.
    await expect(page.getByRole("searchbox")).toHaveValue("5901234123457")
    await product(page, lang, 0).click()
    await page.getByRole("button", { name: salesOrderScreen.addToBasket }).click()
    await expect(inBasket(page, lang)).toContainText("1")
    await expect(inBasket(page, lang)).toContainText("JOD 1.450")

    // The tabs follow the list, and lead to each part of it.
    await page.getByRole("button", { name: common.clear }).click()
    const tab = (name: string) => page.getByRole("tab", { name })
    await expect(tab("Dairy")).toHaveAttribute("aria-selected", "true")
    await tab("Pantry").click()
    await expect(page.getByRole("heading", { name: "Pantry" })).toBeInViewport()
    // The wheel scrolls whatever lies under the pointer, so the pointer is moved onto the list
    // first.
    await page.getByRole("heading", { name: "Pantry" }).hover()
    await page.mouse.wheel(0, -5000)
    await expect(tab("Dairy")).toHaveAttribute("aria-selected", "true")
  })

  test(`the van gives no more than it has, and the client gets no more than his credit (${lang})`, async ({
    page,
  }) => {
    const { namespace, client } = await visitClient(page, "van", lang)
    await signIn(page, { namespace, lang })
    await startDay(page, lang)
    // The balance comes from the application's own store, since the limit set next has to be
    // relative to what it takes the client to owe.
    const owed = await page.evaluate(`(async () => {
      await stores.mapStore._updateSelectedClient("${client._id}")
      await stores.salesPaymentStore.getClientBalanceCounters(true)
      return stores.salesPaymentStore.clientBalance.total_balance
    })()`)
    // With 5000 owed, the limit becomes 25000 and leaves 20000 for the new invoice, whatever the
    // client's earlier balance is.
    await control(page, namespace, `PUT data/clients/${client._id}`, {
      financials: { credit_limit: Number(owed) + 20_000 },
    })
    // What the checkout does before it opens the catalogue.
    await page.evaluate(`(async () => {
      await stores.setupStore.getAllClients(true)
      await stores.mapStore._updateSelectedClient("${client._id}")
      stores.salesStore.setupStructure("salesInvoice")
      await stores.salesStore.setupBasket()
      navigationRef.navigate("salesScreen", { route: "salesInvoice" })
    })()`)

    await product(page, lang, 0).click()
    const quantity = page.getByRole("textbox", { name: SalesTransferScreen.quantity })
    await quantity.click()
    await quantity.fill("1000")
    // The van holds less: the quantity has to be corrected before it can be added.
    await expect(page.getByRole("button", { name: salesOrderScreen.addToBasket })).toBeDisabled()
    // Leaving the field corrects the quantity to what the van holds: 1000 becomes 24, and the
    // button works again.
    await quantity.blur()
    await expect(quantity).toHaveValue("24")
    await page.getByRole("button", { name: salesOrderScreen.addToBasket }).click()
    const blocked = page.getByRole("alert").filter({ hasText: invoiceReturnScreen.invoiceLimit })
    await expect(blocked).toBeVisible()
    await blocked.getByRole("button", { name: invoiceReturnScreen.dismiss }).click()
    // The credit warning doesn't undo the add: after it is dismissed, the product still counts 24.
    await expect(product(page, lang, 0)).toContainText("x24")

    await product(page, lang, 0).click()
    // All 24 are in the basket already, so the product opened again offers nothing to add until
    // another size is chosen.
    await expect(page.getByRole("button", { name: salesOrderScreen.addToBasket })).toBeDisabled()
    await page.getByRole("radio", { name: "500 g" }).click()
    // nth counts from zero, so this is the second price on the sheet.
    await page.getByRole("button", { name: salesOrderVariantsScreen.editPrice }).nth(1).click()
    await page.getByRole("textbox", { name: salesOrderVariantsScreen.unitPiecePrice }).fill("1")
    await page.getByRole("button", { name: salesOrderScreen.addToBasket }).click()
    // One piece of the other size takes the product's count from 24 to 25, and the dismissed
    // warning must not return with it.
    await expect(product(page, lang, 0)).toContainText("x25")
    await expect(blocked).toHaveCount(0)
  })
}

test("the next product stays open while the last one gets into the basket", async ({ page }) => {
  const { activityItemCard, invoiceReturnScreen, salesOrderScreen } = texts.en
  const { namespace, client } = await visitClient(page, "next", "en")
  await signIn(page, { namespace })
  await startVisit(page, client, "en")
  await page.getByRole("button", { name: activityItemCard.invoiveAndReturn }).first().click()
  await press(page, invoiceReturnScreen.Invoice)
  const add = page.getByRole("button", { name: salesOrderScreen.addToBasket })
  await product(page, "en", 0).click()
  // Keeps the store busy, as on a slow phone.
  await page.evaluate(
    "void stores.salesStore.inTurn(() => new Promise((done) => { globalThis.goOn = done }))",
  )
  // This add has to wait its turn behind the promise started above, which ends only when goOn is
  // called. The void in that script matters: evaluate would otherwise await the promise itself,
  // and the test would never get here.
  await add.click()
  // The sheet closes at once, although the product isn't in the basket yet.
  await expect(add).toHaveCount(0)
  await product(page, "en", 1).click()
  await expect(add).toBeVisible()
  // Lets the waiting add finish while the second product's sheet is open.
  await page.evaluate("goOn()")
  await expect(inBasket(page, "en")).toContainText("JOD 1.450")
  // A sheet takes a moment to close.
  await page.waitForTimeout(1000)
  // Had the end of the first add closed this sheet too, the button would be gone by now and the
  // click would fail.
  await add.click()
  await expect(product(page, "en", 1)).toContainText("x1")
})
