import { expect, test } from "@playwright/test"
import type { development as surroundings } from "../../app/platform/development"
import { answer, openMenu, signIn, startDay, texts } from "../steps"

declare const development: typeof surroundings

const printer = "Receipt printer"

for (const lang of ["en", "ar"] as const) {
  const { appDrawer, bluetooth, common } = texts[lang]

  test(`a printer is found, tested, known after a restart, and unpaired (${lang})`, async ({ page }) => {
    const press = (name: string) => page.getByRole("button", { name, exact: true }).click()
    const openPrinters = async () => {
      await openMenu(page, lang)
      await press(appDrawer.settings)
      await press(bluetooth.bluetoothManger)
    }
    const testPage = page.getByRole("button", { name: `${bluetooth.print} ${printer}` })
    const printerIs = (change: object) =>
      page.evaluate((changed) => development.fire("printer", changed), change)

    await signIn(page, { namespace: `printer-${lang}-${Date.now()}`, lang })
    await startDay(page, lang)
    await openPrinters()
    await page.getByRole("button", { name: bluetooth.H }).click()
    await testPage.click()
    await page.getByRole("img", { name: "Printout" }).click()

    await page.reload()
    await openPrinters()
    await expect(testPage).toBeVisible()

    await printerIs({ isPrinterLeaving: true })
    await testPage.click()
    await expect(page.getByText(bluetooth.unreachable)).toBeVisible()
    await expect(testPage).toHaveCount(0)
    await press(`${bluetooth.connect} ${printer}`)
    await expect(page.getByText(`${bluetooth.errorParing} ${printer}`)).toBeVisible()
    await printerIs({ isPrinterNear: true })
    await press(`${bluetooth.connect} ${printer}`)
    await expect(testPage).toBeVisible()

    await press(`${bluetooth.unpair} ${printer}`)
    await answer(page, common.ok)
    await expect(testPage).toHaveCount(0)
    await page.reload()
    await openPrinters()
    await expect(page.getByRole("button", { name: bluetooth.H })).toBeVisible()
    await expect(testPage).toHaveCount(0)
  })
}
