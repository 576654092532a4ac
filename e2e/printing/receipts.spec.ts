/*
 * Prints and shares one invoice from the client's balance, once per language. The printing half
 * runs first because it leaves behind the height of the printout, which is later compared with the
 * page height found inside the shared PDF. Each run signs in under its own timestamped namespace,
 * and the client is read from that same namespace.
 */
import { readFile } from "node:fs/promises"
import { expect, test } from "@playwright/test"
import { chooseClient, openSearch, recordsOf, signIn, startDay, texts } from "../steps"

for (const lang of ["en", "ar"] as const) {
  const { bluetooth, clientDetails, common, ClientInvoiceDetailsScreen } = texts[lang]

  test(`an invoice with returns is printed, first of all on a new printer, and shared (${lang})`, async ({
    page,
  }) => {
    const namespace = `receipts-${lang}-${Date.now()}`
    const press = (name: string) => page.getByRole("button", { name, exact: true }).last().click()
    await signIn(page, { namespace, lang })
    await startDay(page, lang)
    const client = (await recordsOf(page, namespace, "clients"))[4]
    await openSearch(page, lang)
    await chooseClient(page, client.name)
    await press(clientDetails.clientBalance)
    await page.getByRole("link", { name: "INV-101-5" }).click()
    await press(common.moreOptions)
    await page.getByRole("menuitem", { name: ClientInvoiceDetailsScreen.shareAndPrint }).click()

    // With no printer chosen yet, this first press leads to the choice of one. The printout comes
    // only with the second press, after going back.
    await press(bluetooth.print)
    await page.getByRole("button", { name: bluetooth.H }).click()
    await expect(page.getByRole("button", { name: `${bluetooth.print} Receipt printer` })).toBeVisible()
    await press(common.back)
    await press(bluetooth.print)
    const printout = page.getByRole("img", { name: "Printout" })
    await expect(printout).toBeVisible()
    const height = Number(await printout.getAttribute("height"))
    expect(height).toBeGreaterThan(1500)
    await printout.click()

    const download = page.waitForEvent("download")
    await press(common.share)
    const file = await download
    expect(file.suggestedFilename()).toBe("INV1015_Orvanta Trading Co.pdf")
    // Latin-1 turns every byte into one character, so the binary parts of the PDF can't upset the
    // search below.
    const content = await readFile(await file.path(), "latin1")
    // Without a match pageHeight is undefined, the difference becomes NaN, and both comparisons
    // below fail.
    const [, pageHeight] = /MediaBox\[0 0 576 (\d+)\]/.exec(content) ?? []
    // The printout has some empty lines at its end, so that the paper can be torn off.
    expect(height - Number(pageHeight)).toBeGreaterThan(0)
    // A printout of 1700 with a PDF page of 1600 differs by 100 and passes; 150 or more would
    // fail.
    expect(height - Number(pageHeight)).toBeLessThan(150)
  })
}
