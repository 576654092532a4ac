import { type Browser, expect, type Page, test } from "@playwright/test"
import {
  control,
  cutBackOffice,
  expectToast,
  type Lang,
  openApp,
  received,
  recordsOf,
  signIn,
  startDay,
  takePhoto,
  texts,
} from "../steps"

type Asset = { _id: string; name: string; local_name: string }
type Request = { _id: string; name: string; status: string }

/** The barcode in the camera's picture in these tests. */
const barcode = "5901234123457"

const button = (page: Page, name: string | RegExp) => page.getByRole("button", { name, exact: true }).last()
const tab = (page: Page, name: string) => page.getByRole("tab", { name: new RegExp(name, "i") }).last()
const closeSheet = (page: Page) => page.mouse.click(100, 20)

/** The phone of another user. */
const anotherPhone = async (browser: Browser) => (await browser.newContext()).newPage()

for (const lang of ["en", "ar"] as Lang[]) {
  const { admin, assets, common, formDetails, locationsTab, workOrders, workRequests } = texts[lang]
  const choose = async (page: Page, picker: string, name?: string) => {
    // "Client" isn't "Client Location".
    await button(page, new RegExp(`^${picker}[ *]+\\S+$`)).click()
    await page.getByRole("checkbox", { name }).first().click()
    await closeSheet(page)
    await expect(page.getByRole("searchbox")).toHaveCount(0)
  }

  test(`a request with a photo, raised without the back office, becomes one work order of somebody else (${lang})`, async ({
    page,
    browser,
  }) => {
    const namespace = `requests-${lang}-${Date.now()}`
    const name = "It leaks"
    await openApp(page, lang)
    const [asset]: Asset[] = await recordsOf(page, namespace, "assets")
    await control(page, namespace, `PUT data/assets/${asset!._id}`, { barcode })
    await signIn(page, { namespace, lang })
    await startDay(page, lang)
    await button(page, workOrders.workOrders).click()
    await tab(page, assets.assets).click()

    const restore = await cutBackOffice(page)
    await button(page, formDetails.scanBarcode).click()
    await button(page, assets.newWorkRequest).click()
    await page.getByRole("textbox", { name: workRequests.workRequestName }).fill(name)
    await button(page, workRequests.takePicture).click()
    // The first step back closes only the sheet.
    await page.goBack()
    await button(page, workRequests.takePicture).click()
    await button(page, workRequests.takeAPicture).click()
    await takePhoto(page, lang)
    await page.getByRole("dialog").getByRole("button", { name: common.confirm }).click()
    await button(page, workRequests.create).click()
    await expectToast(page, workRequests.createdSuccessfully)
    await restore()
    await openApp(page, lang)
    const call = "POST /sales/workorder-request"
    await expect.poll(async () => (await received(page, namespace, call)).length).toBe(1)

    const office = await anotherPhone(browser)
    await signIn(office, { namespace, lang, isAdmin: true })
    await tab(office, admin.requests).click()
    await button(office, name).click()
    await button(office, workRequests.approve).click()
    await expect(button(office, workRequests.create)).toBeDisabled()
    await choose(office, workRequests.workorderCategories)
    await choose(office, locationsTab.client)
    const reps = await recordsOf(office, namespace, "reps")
    await choose(office, workOrders.rep, reps[1].name)
    await button(office, workRequests.create).click()
    await expectToast(office, workRequests.createdSuccessfully)

    const colleague = await anotherPhone(browser)
    await signIn(colleague, { namespace, lang, user: "rep2" })
    await startDay(colleague, lang)
    await button(colleague, workOrders.workOrders).click()
    await button(colleague, name).click()
    await colleague.getByRole("radio", { name: workOrders.done, exact: true }).click()
    await expect(colleague.getByRole("radio", { name: workOrders.done, exact: true })).toBeChecked()

    const isIt = (record: { name: string }) => record.name === name
    const orders = async () => (await recordsOf(page, namespace, "workOrders")).filter(isIt)
    await expect
      .poll(orders)
      .toMatchObject([
        { status: "done", assets: [asset!._id], media: [expect.stringMatching(/^[\da-f]{24}$/)] },
      ])
    const requests = (await recordsOf(page, namespace, "workRequests")).filter(isIt)
    expect(requests).toMatchObject([{ status: "approved", workorder: (await orders())[0]._id }])
  })

  test(`an admin decides once, also without the back office (${lang})`, async ({ page }) => {
    const namespace = `decisions-${lang}-${Date.now()}`
    await openApp(page, lang)
    const requests: Request[] = await recordsOf(page, namespace, "workRequests")
    const [first, second] = requests.filter(({ status }) => status === "pending")
    const statusOf = async ({ _id }: Request) =>
      (await recordsOf(page, namespace, "workRequests")).find((request: Request) => request._id === _id)
        .status
    await signIn(page, { namespace, lang, isAdmin: true })
    await tab(page, admin.requests).click()

    await button(page, first!.name).click()
    await button(page, workRequests.reject).click()
    await expect(button(page, first!.name)).toHaveCount(0)
    await expect.poll(() => statusOf(first!)).toBe("rejected")

    const restore = await cutBackOffice(page)
    await button(page, second!.name).click()
    await button(page, workRequests.approve).click()
    await button(page, workRequests.create).click()
    await expect(button(page, workRequests.create)).toHaveCount(0)
    await expectToast(page, workRequests.approvalSaved)
    await expect(button(page, workRequests.reject)).toHaveCount(0)

    await restore()
    await openApp(page, lang)
    await expect.poll(() => statusOf(second!)).toBe("approved")
    const orders: { workorder_request?: string }[] = await recordsOf(page, namespace, "workOrders")
    expect(orders.filter((order) => order.workorder_request === second!._id)).toHaveLength(1)
    await tab(page, admin.requests).click()
    await tab(page, workRequests.approved).click()
    await button(page, second!.name).click()
    await button(page, workRequests.viewInWorkOrder).click()
    await expect(page.getByRole("tab", { name: workOrders.comments })).toBeVisible()
  })

  test(`a technician registers a machine and a piece of one (${lang})`, async ({ page }) => {
    const namespace = `machines-${lang}-${Date.now()}`
    await signIn(page, { namespace, lang })
    await startDay(page, lang)
    await button(page, workOrders.workOrders).click()
    await tab(page, assets.assets).click()
    const arrived = async (table: string, name: string) =>
      (await recordsOf(page, namespace, table)).filter((record: Asset) => record.name === name)

    await button(page, workRequests.create).click()
    await page.getByRole("textbox", { name: assets.assetName }).fill("Oven")
    await expect(button(page, workRequests.create)).toBeDisabled()
    await choose(page, assets.assetTypes)
    await button(page, formDetails.scanBarcode).click()
    await expect(page.getByRole("textbox", { name: assets.barcodeOptional })).toHaveValue(barcode)
    await button(page, workRequests.create).click()
    await expectToast(page, assets.createdSuccessfully)
    await expect.poll(() => arrived("assets", "Oven")).toMatchObject([{ barcode }])
    // A new asset shows at once. Changes made elsewhere come with a refresh, here by keyboard.
    await expect(button(page, "Oven")).toBeVisible()
    const [{ _id }] = await arrived("assets", "Oven")
    await control(page, namespace, `PUT data/assets/${_id}`, { name: "Old oven", local_name: "Old oven" })
    await button(page, common.refresh).press("Enter")
    await expect(button(page, "Old oven")).toBeVisible()

    await tab(page, assets.assetUnits).click()
    await button(page, workRequests.create).click()
    await page.getByRole("textbox", { name: workOrders.assetUnitName }).fill("Burner")
    await choose(page, assets.assets, "Old oven")
    await button(page, workRequests.create).click()
    await expect.poll(() => arrived("assetUnits", "Burner")).toHaveLength(1)
  })
}
