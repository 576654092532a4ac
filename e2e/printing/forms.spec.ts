import { expect, test } from "@playwright/test"
import type { RootStore } from "../../app/models"
import type { navigationRef as navigator } from "../../app/platform/navigate"
import { control, openGallery, recordsOf, signIn, startDay, texts } from "../steps"

// What a development build gives to the console.
declare const stores: RootStore
declare const navigationRef: typeof navigator

for (const lang of ["en", "ar"] as const) {
  const { bluetooth, common } = texts[lang]

  test(`a form is written line by line (${lang})`, async ({ page }) => {
    await openGallery(page, "Text printout", lang)
    await page.getByRole("button", { name: "Print lines" }).click()
    await page.getByRole("img", { name: "Printout" }).click()
    await expect(page.getByTestId("printed")).toHaveText("printed")
  })

  test(`brackets on a receipt are painted in the direction of their name (${lang})`, async ({ page }) => {
    await page.addInitScript(() => {
      const brackets = new Set<string>()
      const { prototype } = CanvasRenderingContext2D
      const { fillText } = prototype
      prototype.fillText = function (text, ...place) {
        if (text === "(") brackets.add(this.direction)
        fillText.call(this, text, ...place)
      }
      Object.assign(globalThis, { brackets })
    })
    await openGallery(page, "Text printout", lang)
    await page.getByRole("button", { name: "Print lines" }).click()
    await expect(page.getByRole("img", { name: "Printout" })).toBeVisible()
    expect(await page.evaluate("[...brackets].sort()")).toEqual(["ltr", "rtl"])
  })

  test(`a filled form is printed, and shared as a receipt and as a page (${lang})`, async ({ page }) => {
    const namespace = `form-${lang}-${Date.now()}`
    const press = (name: string) => page.getByRole("button", { name, exact: true }).last().click()
    await signIn(page, { namespace, lang })
    await startDay(page, lang)
    const [client] = await recordsOf(page, namespace, "clients")
    const result = await control(page, namespace, "POST data/formResults", {
      client_name: client.name,
      time: Date.now(),
      serial_number: { formatted: "FRM-101-7" },
      results: {
        clean: { label: "هل الثلاجة نظيفة؟", type: "boolean", value: true },
        wishes: { label: "What is missing?", type: "multi_select", value: "Discounts,Fresh goods" },
      },
    })
    await page.evaluate((submitted) => {
      stores.formStore.updateSelectedFormHistory(submitted)
      stores.formStore.updateSelectedFormData({ formId: "", formTitle: "Cooler check" })
      navigationRef.navigate("printFormScreen")
    }, result)

    await press(bluetooth.print)
    await page.getByRole("button", { name: bluetooth.H }).click()
    await expect(page.getByRole("button", { name: `${bluetooth.print} Receipt printer` })).toBeVisible()
    await press(common.back)
    await press(bluetooth.print)
    await page.getByRole("img", { name: "Printout" }).click()

    const share = async (format: string) => {
      await press(common.share)
      const download = page.waitForEvent("download")
      await page.getByRole("menuitem", { name: format }).click()
      return (await download).suggestedFilename()
    }
    expect(await share(common.sharing3Inch)).toBe("FRM-101-7_Orvanta Trading Co.pdf")
    expect(await share(common.sharingA4)).toMatch(/^document-\w+\.pdf$/)
  })
}
