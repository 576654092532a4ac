/*
 * Shows a representative his own transfer and rejected sales order, and takes him as far as the
 * list of products to load. Both records are written straight into the back office, after sign-in
 * because they need his id as their creator, and before the pages that list them are opened. The
 * walk goes from the transfers to the load and back, then on to the reports.
 */
import { expect, test } from "@playwright/test"
import { control, type Lang, openMenu, recordsOf, signIn, startDay, texts } from "../steps"

for (const lang of ["en", "ar"] as Lang[]) {
  const { appDrawer, common, salesReprotScreen, SalesScreen, SalesTransferScreen } = texts[lang]

  test(`a representative follows his transfers and sales orders, and begins a load (${lang})`, async ({
    page,
  }) => {
    const namespace = `histories-${lang}-${Date.now()}`
    await signIn(page, { namespace, lang })
    await startDay(page, lang)
    // A string given to evaluate runs inside the page, where the application's stores are within
    // reach.
    const creator = { _id: await page.evaluate("stores.representativeStore.repData.id") }
    const [from, to] = await recordsOf(page, namespace, "warehouses")
    const [order] = await recordsOf(page, namespace, "orders")
    await control(page, namespace, "POST data/transfers", {
      creator,
      from,
      to,
      status: "processed",
      time: Date.now(),
      serial_number: { formatted: "TRN-7-1" },
      variants: [{ product_name: "Labneh", variant_name: "500 g", qty: 12 }],
    })
    // The new order borrows the content of an existing one. Setting _id to undefined after the
    // spread drops the borrowed id, which would otherwise point to the old order.
    await control(page, namespace, "POST data/orders", {
      ...order,
      _id: undefined,
      sync_id: "rejected",
      creator,
      status: "rejected",
      time: Date.now(),
      cycle: { note: "Too late for this truck" },
    })

    const press = (name: string) => page.locator("button:not([href])", { hasText: name }).last().click()
    const back = () => page.getByRole("button", { name: common.back }).last().click()
    await openMenu(page, lang)
    await page.locator("button[href]", { hasText: appDrawer.sales }).click()

    await press(SalesScreen.salesActivity.transfers.title)
    const transfer = page.getByRole("link").filter({ hasText: "TRN-7-1" })
    await expect(transfer).toContainText("Completed")
    await transfer.click()
    await expect(page.getByText(`${SalesTransferScreen.quantity} x 12`)).toBeVisible()
    await back()
    await page.getByRole("button", { name: SalesTransferScreen.loadUnload }).click()
    // Names match as substrings by default, so without exact this could also hit a longer name
    // that contains it.
    await page.getByRole("button", { name: SalesTransferScreen.load, exact: true }).click()
    // The representative has a main warehouse, so the application doesn't ask for one.
    await expect(page.getByText("Labneh").or(page.getByText("لبنة")).first()).toBeVisible()
    // Three steps back undo the way into the load, until the button for the reports can be reached
    // again.
    await back()
    await back()
    await back()

    await press(salesReprotScreen.reports)
    await press(salesReprotScreen.salesOrder)
    // hasText ignores case, so this finds the status however it is written. The note checked next
    // exists only in the order created above.
    await page.getByRole("link").filter({ hasText: "REJECTED" }).first().click()
    await expect(page.getByText("Too late for this truck")).toBeVisible()
  })
}
