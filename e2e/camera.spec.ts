import { expect, type Page, test } from "@playwright/test"
import { drawAcross, openGallery, takePhoto, texts } from "./steps"

const { en } = texts
const press = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).click()

/** The colour in the middle of a picture, as red, green and blue. */
const middleOf = (page: Page, name: string) =>
  page.getByRole("img", { name }).evaluate(async (element) => {
    const picture = new Image()
    picture.src = (element.querySelector("img") ?? (element as HTMLImageElement)).src
    await picture.decode()
    const canvas = new OffscreenCanvas(picture.width, picture.height).getContext("2d")
    canvas?.drawImage(picture, 0, 0)
    return [...(canvas?.getImageData(picture.width / 2, picture.height / 2, 1, 1).data ?? [])].slice(0, 3)
  })

test("a photo is taken again, drawn on and confirmed", async ({ page }) => {
  await openGallery(page, "Camera")
  await press(page, "Take a photo and draw on it")
  await takePhoto(page)
  await press(page, en.camera.retake)
  await takePhoto(page)
  await drawAcross(page, en.camera.photo)
  await press(page, en.common.confirm)

  await expect(page.getByTestId("size")).toHaveText("780 × 1688")
  const [red = 0, green = 0, blue = 0] = await middleOf(page, "Photo")
  expect(green - Math.max(red, blue)).toBeGreaterThan(30)
})

test("a barcode is read once and closes the scanner", async ({ page }) => {
  await openGallery(page, "Barcode scanner")
  await press(page, "Scan a barcode")
  await expect(page.getByTestId("code")).toHaveText("5901234123457")
  await expect(page.getByRole("button", { name: en.salesOrderScreen.touchHide })).toHaveCount(0)
})

test("a signature is drawn, saved and shown; an empty pad takes it back", async ({ page }) => {
  await openGallery(page, "Signature")
  await press(page, en.signature.sign)
  await drawAcross(page, en.signature.sign)
  await press(page, en.common.save)
  await expect(page.getByTestId("signature")).toHaveText("signed")
  expect(Math.max(...(await middleOf(page, en.invoiceReturnScreen.signature)))).toBeLessThan(60)

  await press(page, en.signature.sign)
  await press(page, en.common.save)
  await expect(page.getByTestId("signature")).toBeEmpty()
  await expect(page.getByRole("button", { name: en.common.clear })).toBeVisible()
})
