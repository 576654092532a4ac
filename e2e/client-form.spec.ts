import { expect, type Page, test } from "@playwright/test"
import { control, type Lang, openApp, signIn, startDay, texts } from "./steps"

const press = (page: Page, name: string | RegExp) => page.getByRole("button", { name }).first().click()
const field = (page: Page, name: string) => page.getByRole("textbox", { name, exact: true })
/** The message under the row of a field. */
const errorOf = (page: Page, name: string) =>
  page
    .locator("div")
    .filter({ has: field(page, name) })
    .filter({ has: page.getByRole("alert") })
    .last()
    .getByRole("alert")

const closeErrors = async (page: Page) => {
  await page.mouse.click(200, 10)
  await expect(page.getByText("This is no phone number", { exact: true })).toHaveCount(0)
}

/** A company as on its first day, and the list of its clients. */
const openSearch = async (page: Page, namespace: string, lang: Lang) => {
  await openApp(page, lang)
  await control(page, namespace, "POST reset", {})
  await signIn(page, { namespace, lang })
  await startDay(page, lang)
  await page.getByRole("link", { name: texts[lang].mapViewScreen.searchClients }).click()
}

const own = { en: "Shop front", ar: "واجهة المحل" }

for (const lang of ["en", "ar"] as const) {
  const { clientDetails, clientScreen, common, netInfo, photoScreen, searchScreen } = texts[lang]

  test(`a change with a photo is refused, corrected, saved as the network goes, and arrives once (${lang})`, async ({
    page,
    context,
  }) => {
    const namespace = `client-form-edit-${lang}`
    await openSearch(page, namespace, lang)
    const [client] = (await control(page, namespace, "GET data/clients")).data
    await press(page, client.name)
    await page.getByRole("link", { name: client.name }).last().click()
    await press(page, clientScreen.clientOptions)
    await page.getByRole("menuitem", { name: clientDetails.editClient }).click()

    await press(page, own[lang])
    await expect(async () => {
      await page
        .getByRole("dialog")
        .getByRole("button", { name: photoScreen.takePhoto })
        .click({ timeout: 1000 })
      await page.getByRole("dialog").getByRole("button", { name: common.confirm }).click({ timeout: 1000 })
    }).toPass()
    const photo = page.getByRole("img", { name: own[lang] })
    await expect(photo).toBeVisible()
    await field(page, clientDetails.cellPhone).fill("12")

    // A photo that can't be uploaded stops the save.
    await control(page, namespace, "POST faults", { call: "POST /sales/media-storage", status: 500 })
    await press(page, common.update)
    await expect(page.getByText(common.errorOccurredTryAgain)).toBeVisible()
    await expect(photo).toBeVisible()

    await press(page, common.update)
    await expect(page.getByText("This is no phone number", { exact: true })).toBeVisible()
    await closeErrors(page)
    await expect(errorOf(page, clientDetails.cellPhone)).toHaveText("*This is no phone number")

    await field(page, clientDetails.cellPhone).fill("+962 70 111 2222")
    await page.route("**/client?validateOnly=true", async (route) => {
      const response = await route.fetch()
      await context.setOffline(true)
      await route.fulfill({ response })
    })
    await press(page, common.update)
    await expect(page.getByRole("heading", { name: client.name })).toBeVisible()
    const waiting = page.getByText(netInfo.noInternetConnectionWithUnsynced.replace("{{unsyncedCount}}", "1"))
    await expect(waiting).toBeVisible()
    // The first answer gets lost, so the change is sent again.
    await control(page, namespace, "POST faults", { call: "PUT /sales/client/*", lose: "answer" })
    const changes = async () => {
      const received = await control(page, namespace, "GET received?call=PUT%20/sales/client/*")
      return received.map(({ times }: { times: number }) => times)
    }
    expect(await changes()).toEqual([])
    await context.setOffline(false)
    await expect.poll(changes).toEqual([1])
    await context.setOffline(true)
    await expect(waiting).toBeVisible()
    await context.setOffline(false)
    await expect.poll(changes).toEqual([2])

    const stored = await control(page, namespace, `GET data/clients/${client._id}`)
    expect(stored).toMatchObject({ cell_phone: "+962 70 111 2222", street: client.street })
    const { data: files } = await control(page, namespace, "GET data/media")
    expect(files).toContainEqual(expect.objectContaining({ _id: stored.customFields.shop_front }))
  })

  test(`a new client gets his place on the map and the tags chosen for him (${lang})`, async ({ page }) => {
    const namespace = `client-form-add-${lang}`
    await openSearch(page, namespace, lang)
    // What filters the search is no business of the new client.
    await press(page, searchScreen.chooseTags)
    await page.getByRole("checkbox").first().click()
    await press(page, common.submit)

    await press(page, clientDetails.addClient)
    await field(page, clientDetails.name).fill("New shop")
    await field(page, clientDetails.clientPhone).fill("12")
    await press(page, clientDetails.selectClientTag)
    await page.getByRole("radio", { name: "Wholesale" }).click()
    await press(page, common.submit)

    const address = page.getByRole("button", { name: clientDetails.selectLocation })
    const here = await address.textContent()
    await address.click()
    await expect(page.getByRole("button", { name: common.select })).toBeVisible()
    await page.mouse.move(200, 300)
    await page.mouse.down()
    await page.mouse.move(100, 500, { steps: 5 })
    await page.mouse.up()
    await press(page, common.select)
    await expect.poll(() => address.textContent()).not.toBe(here)
    const chosen = await address.textContent()

    await press(page, common.save)
    await expect(page.getByText("This is no phone number", { exact: true })).toBeVisible()
    await closeErrors(page)
    await expect(errorOf(page, clientDetails.clientPhone)).toHaveText("*This is no phone number")
    await field(page, clientDetails.clientPhone).fill("+962 6 111 2222")
    await press(page, common.save)
    await expect(page.getByRole("searchbox")).toBeVisible()

    const found = async () => (await control(page, namespace, "GET data/clients?name=New%20shop")).data
    await expect.poll(found).toHaveLength(1)
    const [{ tags, phone, formatted_address }] = await found()
    expect(phone).toBe("+962 6 111 2222")
    expect(chosen).toContain(formatted_address)
    expect(tags.map(({ tag }: { tag: string }) => tag)).toEqual(["Wholesale"])
  })
}
