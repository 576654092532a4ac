import { expect, type Page, test } from "@playwright/test"
import { openGallery } from "../steps"

/** Taps the map, at a distance in points from its middle. */
const tapMap = async (page: Page, right: number, down: number) => {
  const box = await page.getByRole("region", { name: "Map" }).boundingBox()
  if (!box) throw new Error("There is no map")
  await page.touchscreen.tap(box.x + box.width / 2 + right, box.y + box.height / 2 + down)
}

test("a map works without its service, and a press brings a marker to the middle", async ({ page }) => {
  await page.route("**/map/style.json", (route) => route.abort())
  await openGallery(page, "Map")
  const center = page.getByTestId("center")
  await expect(center).toHaveText("35.9106, 31.9539")

  // The client is 290 m west and 260 m north; the pin stands on that point as soon as it is drawn.
  await expect(async () => {
    await tapMap(page, -144, -146)
    await expect(center).toHaveText("35.9075, 31.9562", { timeout: 1500 })
  }).toPass()

  await page.getByRole("button", { name: "Both" }).click()
  await expect(center).toHaveText(/^35.909\d, 31.955\d$/)
  await page.getByRole("button", { name: "Me" }).click()
  await expect(center).toHaveText("35.9106, 31.9539")
})
