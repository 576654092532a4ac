import { expect, type Page, test } from "@playwright/test"
import {
  chooseClient,
  clientRow,
  control,
  expectToast,
  openApp,
  openSearch,
  recordsOf,
  signIn,
  startDay,
  texts,
} from "../steps"

const openedLinks = (page: Page) => page.evaluate(`development.logged("link")`)

const typed = {
  en: { city: "Aqaba", part: "qab", code: "c10001", count: "190 Clients" },
  ar: { city: "العقبة", part: "عقب", code: "١٠٠٠١", count: "190 عميلًا" },
}

for (const lang of ["en", "ar"] as const) {
  const { clientScreen, clientDetails, common, searchScreen } = texts[lang]

  test(`a client is found by his city, his code and his tag, opened and called (${lang})`, async ({
    page,
  }) => {
    const namespace = `clients-${lang}`
    await openApp(page, lang)
    const [client, other] = await recordsOf(page, namespace, "clients")
    await control(page, namespace, `PUT data/clients/${client._id}`, { city: typed[lang].city })
    await signIn(page, { namespace, lang })

    await startDay(page, lang)
    await openSearch(page, lang)
    const count = page.getByRole("tab", { name: /190/ })
    const search = page.getByRole("searchbox")
    const found = clientRow(page, client.name)
    await expect(count).toHaveText(typed[lang].count)
    for (const text of [typed[lang].part, typed[lang].code]) {
      await search.fill(text)
      await expect(count).toHaveText(`1 / ${typed[lang].count}`)
      await expect(found).toBeVisible()
    }

    // With a filter, a search compares only names.
    await search.fill(client.name.slice(0, 4))
    await expect(clientRow(page, other.name)).toHaveCount(0)
    await page.getByRole("button", { name: searchScreen.chooseTags }).click()
    await page.getByRole("tab", { name: clientDetails.area }).click()
    await page.getByRole("checkbox", { name: client.tags[1].tag }).click()
    await page.getByRole("button", { name: common.submit }).click()
    await expect(page.getByRole("button", { name: `${searchScreen.chooseTags} 1` })).toBeVisible()

    await chooseClient(page, client.name)
    await expect(page.getByRole("heading", { name: client.name })).toBeVisible()
    await page.getByRole("button", { name: clientScreen.call }).click()
    await page.getByRole("button", { name: client.phone }).click()
    await expect.poll(() => openedLinks(page)).toEqual([`tel:${client.phone.replaceAll(" ", "")}`])
  })
}

test("a search keeps all of its letters when the scrolled list below it gets shorter", async ({ page }) => {
  const namespace = "clients-typing"
  await signIn(page, { namespace })
  const [client] = await recordsOf(page, namespace, "clients")
  await startDay(page)
  await openSearch(page)
  await clientRow(page, client.name).hover()
  await expect(async () => {
    await page.mouse.wheel(0, 20_000)
    await expect(clientRow(page, client.name)).not.toBeInViewport({ timeout: 500 })
  }).toPass()
  const search = page.getByRole("searchbox")
  await search.click()
  await page.keyboard.type(client.name, { delay: 400 })
  await expect(search).toHaveValue(client.name)
})

test("a refresh asks the same search again; a client without a place has no way to him", async ({ page }) => {
  const namespace = "clients-refresh"
  await signIn(page, { namespace })
  await startDay(page)
  await openSearch(page)
  await page.getByRole("searchbox").fill("moved away")
  await expect(page.getByText(texts.en.searchScreen.noClients)).toBeVisible()

  const [{ _id }] = await recordsOf(page, namespace, "clients")
  await control(page, namespace, `PUT data/clients/${_id}`, { name: "Moved Away", lat: null, lng: null })
  await page.getByRole("button", { name: texts.en.searchScreen.refreshClientList }).click()
  await chooseClient(page, "Moved Away")
  await page.getByRole("button", { name: texts.en.clientDetails.location }).click()
  await expectToast(page, texts.en.common.locationError)
  expect(await openedLinks(page)).toEqual([])
})

test("visits of the journey that are over don't lie in the way of the client list", async ({ page }) => {
  const namespace = "clients-visited"
  await openApp(page)
  const [rep] = await recordsOf(page, namespace, "reps")
  const clients: { _id: string; name: string }[] = await recordsOf(page, namespace, "clients")
  const time = Date.now()
  for (const { _id } of clients)
    await control(page, namespace, "POST data/visits", {
      user: rep._id,
      client: _id,
      start_time: time,
      end_time: time,
    })
  await signIn(page, { namespace })
  await startDay(page)
  await openSearch(page)
  await page.getByRole("tab", { name: texts.en.searchScreen.journey }).click()
  await expect(page.getByText(texts.en.searchScreen.visitCompleted).first()).toBeVisible()
  await page.getByRole("tab", { name: texts.en.searchScreen.clients }).click()
  for (const { name } of clients.slice(0, 8)) await clientRow(page, name).first().click({ trial: true })
})
