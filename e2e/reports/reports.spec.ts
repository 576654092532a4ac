/*
 * Reads a representative's sales, a day's figures, the stock and the hosted pages in one long walk
 * per language. The steps depend on each other: every report is left with the back button, so that
 * the next press finds the page it needs. The network is cut and restored twice on the way, once
 * around the inventory report, which must show without it, and once around a hosted page, which
 * must give way to a hint and then return.
 */
import { expect, type Page, test } from "@playwright/test"
import {
  chooseClient,
  chooseDay,
  type Lang,
  openMenu,
  openSearch,
  recordsOf,
  signIn,
  startDay,
  texts,
} from "../steps"

/** Presses a button of the page, not the drawer's entry of the same name. */
const press = (page: Page, name: string) =>
  page.locator("button:not([href])", { hasText: name }).last().click()
/**
 * The drawer has to be open before its entries can be clicked. Entries are the buttons with an
 * href, exactly those that press leaves out, so a name found in both places stays unambiguous.
 */
const openEntry = async (page: Page, name: string, lang: Lang) => {
  await openMenu(page, lang)
  await page.locator("button[href]", { hasText: name }).click()
}

for (const lang of ["en", "ar"] as Lang[]) {
  const { appDrawer, clientBalanceScreen, clientScreen, common, dateTimePicker } = texts[lang]
  const { endOfDayReportScreen, invoiceReturnScreen, salesReprotScreen, webViewReports } = texts[lang]
  const { inventoryReportScreen } = texts[lang]

  test(`a representative reads his own sales, a day's cash and stock, and the hosted reports (${lang})`, async ({
    page,
    context,
  }) => {
    const namespace = `reports-${lang}-${Date.now()}`
    await signIn(page, { namespace, lang })
    await startDay(page, lang)
    const back = () => page.getByRole("button", { name: common.back }).last().click()
    await openEntry(page, appDrawer.sales, lang)
    await press(page, salesReprotScreen.reports)

    await press(page, invoiceReturnScreen.Invoice)
    await expect(page.getByText("Total Sales", { exact: true }).first()).toBeVisible()
    await press(page, clientBalanceScreen.Last6Month)
    // A handle stays bound to this one node. A locator would search again and find the new
    // report's text, so the end of the old report couldn't be awaited with it.
    const former = await page.getByText("Total Sales", { exact: true }).first().elementHandle()
    // The stand-in's sales are at most a few weeks old: late in a month, all of them can be in that month.
    await page.getByRole("menuitem", { name: clientBalanceScreen.Last3Month }).click()
    await expect(page.getByText(clientBalanceScreen.Last3Month)).toBeVisible()
    // A press on the former report while it goes would be lost.
    await former?.waitForElementState("hidden")
    await press(page, "Category")
    await page.getByRole("menuitem", { name: "Client", exact: true }).click()
    await expect(
      page.getByRole("heading", { name: `${salesReprotScreen.salesByCategory.trim()} Client` }),
    ).toBeVisible()
    await back()

    // A day with sales, in the month that the calendar shows or the one before.
    const [invoice] = await recordsOf(page, namespace, "invoices")
    const day: string = invoice.issue_date
    await press(page, endOfDayReportScreen.endofDayReport)
    await page.getByRole("button", { name: dateTimePicker.pickDate }).click()
    const calendar = page.getByRole("dialog")
    await chooseDay(page, day)
    await calendar.getByRole("button", { name: common.confirm }).click()
    await expect(page.getByText(day, { exact: true })).toBeVisible()
    await expect(page.getByRole("heading", { name: endOfDayReportScreen.financalEODReport })).toBeVisible()

    // The first step leaves the day's report and the second the list of reports, which is why that
    // list is opened again below.
    await back()
    await back()

    const receipt = page.locator("img[src^='blob:'], img[src^='data:image']").first()
    // The inventory report is opened twice, offline and then online, and has to show its image
    // both times. Going back in between makes the second opening a new one.
    await context.setOffline(true)
    await press(page, salesReprotScreen.reports)
    await press(page, inventoryReportScreen.title)
    await expect(receipt).toBeVisible()
    await back()
    await context.setOffline(false)
    await press(page, inventoryReportScreen.title)
    await expect(receipt).toBeVisible()
    await back()
    await back()
    // Matching a piece of the iframe's address keeps the text of the former hosted page from
    // passing for the next one's. The text is looked up inside the frame, so it also shows that
    // the hosted page was loaded.
    const hostedAt = (address: string) =>
      page.frameLocator(`iframe[src*="${address}"]`).getByText("a good access token of")
    await openEntry(page, appDrawer.timeline, lang)
    await expect(hostedAt("/timeline?")).toBeVisible()
    await openEntry(page, appDrawer.dashboards, lang)
    await expect(hostedAt("/dashboards?")).toBeVisible()
    await openEntry(page, appDrawer.reports, lang)
    const hosted = hostedAt("/reports?")
    await expect(hosted).toBeVisible()
    await context.setOffline(true)
    await expect(page.getByText(webViewReports.offlineHint)).toBeVisible()
    // Offline the iframe has to be gone from the page, not merely covered by the hint.
    await expect(page.locator("iframe")).toHaveCount(0)
    await context.setOffline(false)
    await expect(hosted).toBeVisible()
    // Spreading localStorage copies its entries into a plain object, so that keys and values both
    // end up in the text that is searched.
    const kept = await page.evaluate(() => JSON.stringify({ ...localStorage }))
    const token = new URL((await page.locator("iframe").getAttribute("src")) ?? "").searchParams.get("token")
    // Finding no token in the storage means something only if the address really has one.
    expect(token).toBeTruthy()
    expect(kept).not.toContain(token)

    const [client] = await recordsOf(page, namespace, "clients")
    await openEntry(page, appDrawer.home, lang)
    await openSearch(page, lang)
    await chooseClient(page, client.name)
    await press(page, clientScreen.history)
    // The hosted history must be the one of the chosen client, so his id is looked for in the
    // address.
    await expect(hostedAt(`client=${client._id}`)).toBeVisible()
  })
}
