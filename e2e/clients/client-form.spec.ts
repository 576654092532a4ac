import { expect, type Page, test } from "@playwright/test"
import {
  chooseClient,
  control,
  expectToast,
  type Lang,
  openApp,
  openSearch,
  received,
  recordsOf,
  signIn,
  startDay,
  takePhoto,
  texts,
  untilPressable,
} from "../steps"

const press = (page: Page, name: string) => page.getByRole("button", { name }).first().click()
const field = (page: Page, name: string) => page.getByRole("textbox", { name, exact: true })

/** Resets a company to its first day, and answers its clients. */
const openCompany = async (page: Page, namespace: string, lang: Lang = "en") => {
  await openApp(page, lang)
  await control(page, namespace, "POST reset", {})
  return recordsOf(page, namespace, "clients")
}

const beginSearch = async (page: Page, namespace: string, lang: Lang = "en") => {
  await signIn(page, { namespace, lang })
  await startDay(page, lang)
  await openSearch(page, lang)
}

/** From the list of clients to the form of one. */
const editClient = async (page: Page, name: string, lang: Lang = "en") => {
  await chooseClient(page, name)
  await press(page, texts[lang].clientScreen.clientOptions)
  await page.getByRole("menuitem", { name: texts[lang].clientDetails.editClient }).click()
}

const refusal = "This is no phone number"
/** The back office refuses a number: the sheet says it, and once that is closed, the row of the field does. */
const expectRefusal = async (page: Page, name: string) => {
  const inSheet = page.getByText(refusal, { exact: true })
  await untilPressable(inSheet)
  await page.mouse.click(200, 10)
  await expect(inSheet).toHaveCount(0)
  const rows = page.locator("div").filter({ has: field(page, name) })
  const refused = rows.filter({ has: page.getByRole("alert") }).last()
  await expect(refused.getByRole("alert")).toHaveText(`*${refusal}`)
}

const shopFront = { en: "Shop front", ar: "واجهة المحل" }

for (const lang of ["en", "ar"] as const) {
  const { clientDetails, common, netInfo, searchScreen } = texts[lang]

  test(`a change with a photo is refused, corrected, saved while the network goes, and arrives once (${lang})`, async ({
    page,
    context,
  }) => {
    const namespace = `client-form-edit-${lang}`
    const [client] = await openCompany(page, namespace, lang)
    await beginSearch(page, namespace, lang)
    await editClient(page, client.name, lang)
    await press(page, shopFront[lang])
    await takePhoto(page, lang)
    await press(page, common.confirm)
    const photo = page.getByRole("img", { name: shopFront[lang] })
    await expect(photo).toBeVisible()
    await field(page, clientDetails.cellPhone).fill("12")
    await field(page, clientDetails.name).fill("Corner shop")

    await control(page, namespace, "POST faults", { call: "POST /sales/media-storage", status: 500 })
    await press(page, common.update)
    await expectToast(page, common.errorOccurredTryAgain)
    await expect(photo).toBeVisible()

    await press(page, common.update)
    await expectRefusal(page, clientDetails.cellPhone)
    await field(page, clientDetails.cellPhone).fill("+962 70 111 2222")

    // The network is lost right after the back office has checked the client.
    await page.route("**/client?validateOnly=true", async (route) => {
      const response = await route.fetch()
      await context.setOffline(true)
      await route.fulfill({ response })
    })
    await press(page, common.update)
    const heading = page.getByRole("heading", { name: "Corner shop" })
    const isWaiting = page.getByText(common.waitingToBeSent)
    await expect(heading).toBeVisible()
    await expect(isWaiting).toBeVisible()
    const waiting = page.getByText(netInfo.noInternetConnectionWithUnsynced.replace("{{unsyncedCount}}", "1"))
    await expect(waiting).toBeVisible()

    // The first answer gets lost, so the application sends the change again.
    await control(page, namespace, "POST faults", { call: "PUT /sales/client/*", lose: "answer" })
    const changes = async () =>
      (await received(page, namespace, "PUT /sales/client/*")).map(({ times }) => times)
    expect(await changes()).toEqual([])
    await context.setOffline(false)
    await expect.poll(changes).toEqual([2])

    await expect(isWaiting).toHaveCount(0)
    await expect(heading).toBeVisible()

    const stored = await control(page, namespace, `GET data/clients/${client._id}`)
    expect(stored).toMatchObject({ cell_phone: "+962 70 111 2222", street: client.street })
    const { data: files } = await control(page, namespace, "GET data/media")
    expect(files).toContainEqual(expect.objectContaining({ _id: stored.customFields.shop_front }))
  })

  test(`a new client gets his place on the map and only the tags chosen for him (${lang})`, async ({
    page,
  }) => {
    const namespace = `client-form-add-${lang}`
    await openCompany(page, namespace, lang)
    await beginSearch(page, namespace, lang)
    // A new client doesn't get the tags of the search's filter.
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
    await untilPressable(page.getByRole("button", { name: common.select }))
    await page.mouse.move(200, 300)
    await page.mouse.down()
    await page.mouse.move(100, 500, { steps: 5 })
    await page.mouse.up()
    await press(page, common.select)
    await expect.poll(() => address.textContent()).not.toBe(here)
    const chosen = await address.textContent()

    await press(page, common.save)
    await expectRefusal(page, clientDetails.clientPhone)
    await field(page, clientDetails.clientPhone).fill("+962 6 111 2222")
    await press(page, common.save)
    await expect(page.getByText(clientDetails.clientAddd)).toBeVisible()
    // The new client doesn't match the filter, so remove it.
    await press(page, searchScreen.chooseTags)
    await page.getByRole("checkbox").first().click()
    await press(page, common.submit)
    await chooseClient(page, "New shop")
    await expect(page.getByRole("heading", { name: "New shop" })).toBeVisible()

    const found = async () => (await control(page, namespace, "GET data/clients?name=New%20shop")).data
    await expect.poll(found).toHaveLength(1)
    const [{ tags, phone, formatted_address }] = await found()
    expect(phone).toBe("+962 6 111 2222")
    expect(chosen).toContain(formatted_address)
    expect(tags.map(({ tag }: { tag: string }) => tag)).toEqual(["Wholesale"])
  })
}

test("a client without a place is looked for where the phone is; who goes back changes nothing", async ({
  page,
}) => {
  const namespace = "client-form-place"
  const { clientDetails, common } = texts.en
  const client = (await openCompany(page, namespace))[4]
  const nowhere = { lat: null, lng: null, formatted_address: "" }
  await control(page, namespace, `PUT data/clients/${client._id}`, nowhere)
  await beginSearch(page, namespace)
  await editClient(page, client.name)

  const address = page.getByRole("button", { name: clientDetails.selectLocation })
  const empty = await address.textContent()
  await address.click()
  await expect(page.getByText("Street 24, Jabal Amman, Amman")).toBeVisible()
  await press(page, common.back)
  await expect(address).toBeVisible()
  expect(await address.textContent()).toBe(empty)
})
