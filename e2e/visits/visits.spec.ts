import { expect, type Page, test } from "@playwright/test"
import {
  answer,
  chooseClient,
  control,
  cutBackOffice,
  endVisit,
  type Lang,
  openApp,
  openMenu,
  openSearch,
  received,
  recordsOf,
  signIn,
  startDay,
  takePhoto,
  texts,
} from "../steps"

type Client = { _id: string; name: string; lat: number; lng: number }
type Visit = { visit_id: string; option_id?: string }

/** A new company for each run. */
const newCompany = (journey: string, lang: Lang) => `visits-${journey}-${lang}-${Date.now()}`

const clientsOf = (page: Page, namespace: string): Promise<Client[]> => recordsOf(page, namespace, "clients")

/** The index of the first of two clients who are in no route and have unique names. */
const unplanned = 62

/** A degree of latitude is 111 km. */
const standAt = (page: Page, { lat, lng }: Client, metersNorth = 0) =>
  page.context().setGeolocation({ latitude: lat + metersNorth / 111_195, longitude: lng })

const visitCalls = async (page: Page, namespace: string, method: "POST" | "PUT"): Promise<Visit[]> =>
  (await received<Visit>(page, namespace, `${method} /sales/visit`)).map(({ body }) => body)

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true })

/** From the map to the page of a client. */
const openClient = async (page: Page, lang: Lang, { name }: Client) => {
  await openSearch(page, lang)
  await chooseClient(page, name)
}

/** Opens the first job of the only category, which is a photo, and takes it. */
const doFirstJob = async (page: Page, lang: Lang, category: string) => {
  const { clientScreen, common, workRequests } = texts[lang]
  await page.getByRole("tab", { name: clientScreen.jobs }).click()
  await page.getByRole("button", { name: category }).click()
  await page.getByRole("button", { name: "Photo of the shelf" }).click()
  await button(page, workRequests.takePicture).click()
  await takePhoto(page, lang)
  await button(page, common.confirm).click()
  await button(page, common.submit).click()
  await expect(doneMark(page, lang)).toBeVisible()
}
const doneMark = (page: Page, lang: Lang) => page.getByRole("img", { name: texts[lang].common.done })

for (const lang of ["en", "ar"] as Lang[]) {
  const { activitiesTab, appDrawer, calendar, clientDetails, clientScreen, common } = texts[lang]
  const { generalErrors, mapViewScreen, searchScreen } = texts[lang]

  test(`a day in the field (${lang})`, async ({ page }) => {
    const namespace = newCompany("day", lang)
    await openApp(page, lang)
    const client = (await clientsOf(page, namespace))[unplanned]!
    const [rep] = await recordsOf(page, namespace, "reps")
    await control(page, namespace, "POST data/calendar", {
      plan: rep.assigned_plan,
      startsAt: "2020-01-01",
      endsAt: "2100-01-01",
      details: { days: ["Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"] },
      clients: [{ client: client._id }],
    })
    await standAt(page, client)
    await signIn(page, { namespace, lang })
    await startDay(page, lang)

    const openJourney = async () => {
      await openSearch(page, lang)
      await page.getByRole("tab", { name: searchScreen.journey }).click()
    }
    await openJourney()
    await page.getByRole("button", { name: `${client.name} ${searchScreen.upcommingVisit}` }).click()
    await page.getByRole("link", { name: client.name }).last().click()
    await button(page, common.startVisit).click()
    await doFirstJob(page, lang, "Store visit")
    await endVisit(page, lang)

    await openJourney()
    await expect(
      page.getByRole("button", { name: `${client.name} ${searchScreen.visitCompleted}` }),
    ).toBeVisible()
    await page.getByRole("button", { name: common.back }).click()
    await button(page, mapViewScreen.endDay).click()
    await answer(page, mapViewScreen.endDay)
    await expect(button(page, mapViewScreen.StartDay)).toBeVisible()

    await expect.poll(() => visitCalls(page, namespace, "PUT")).toHaveLength(1)
    const [end] = await visitCalls(page, namespace, "PUT")
    const [option] = await recordsOf(page, namespace, "feedbackOptions")
    expect(end).toMatchObject({ option_id: option._id })
    expect(await visitCalls(page, namespace, "POST")).toMatchObject([{ visit_id: end?.visit_id }])
  })

  test(`a visit survives the loss of network and application, and ends once (${lang})`, async ({
    page,
    context,
  }) => {
    const namespace = newCompany("restart", lang)
    await openApp(page, lang)
    const [client] = await clientsOf(page, namespace)
    await standAt(page, client!)
    await signIn(page, { namespace, lang })
    await startDay(page, lang)
    await openClient(page, lang, client!)
    await button(page, common.startVisit).click()
    await expect.poll(() => visitCalls(page, namespace, "POST")).toHaveLength(1)

    await context.setOffline(true)
    await doFirstJob(page, lang, "Store visit")
    const before = await page.getByRole("timer").innerText()

    // A browser needs the network to open the page again. The back office stays out of reach.
    const regainBackOffice = await cutBackOffice(page)
    await page.close()
    await context.setOffline(false)
    const reopened = await context.newPage()
    await reopened.goto("/")
    const timer = reopened.getByRole("timer")
    await expect(timer).toBeVisible()
    expect((await timer.innerText()) >= before).toBe(true)
    await context.setOffline(true)
    await regainBackOffice()

    await reopened.getByRole("link", { name: client!.name }).last().click()
    await reopened.getByRole("tab", { name: clientScreen.jobs }).click()
    await reopened.getByRole("button", { name: "Store visit" }).click()
    await expect(doneMark(reopened, lang)).toBeVisible()
    await endVisit(reopened, lang)
    await expect(timer).toHaveCount(0)

    await context.setOffline(false)
    await expect.poll(() => visitCalls(reopened, namespace, "PUT")).toHaveLength(1)
    await reopened.reload()
    await expect(reopened.getByText(mapViewScreen.workday)).toBeVisible()
    await expect(timer).toHaveCount(0)
    const [starts, ends] = [
      await visitCalls(reopened, namespace, "POST"),
      await visitCalls(reopened, namespace, "PUT"),
    ]
    expect(ends.map(({ visit_id }) => visit_id)).toEqual(starts.map(({ visit_id }) => visit_id))
  })

  test(`a visit starts at the client's, and ends with its required jobs done (${lang})`, async ({ page }) => {
    const namespace = newCompany("refusals", lang)
    await openApp(page, lang)
    const client = (await clientsOf(page, namespace))[1]!
    const [, rep] = await recordsOf(page, namespace, "reps")
    await control(page, namespace, `PUT data/clients/${client._id}`, { assigned_to: [rep] })
    await standAt(page, client, 351)
    await signIn(page, { namespace, lang, user: "rep2" })
    await startDay(page, lang)
    await openClient(page, lang, client)
    const start = button(page, common.startVisit)
    await start.click()
    const refusal = page.getByRole("alertdialog").filter({ hasText: clientScreen.cannotStartVisit })
    await refusal.getByRole("button").click()
    await expect(start).toBeEnabled()

    await standAt(page, client, 349)
    const end = button(page, activitiesTab.endVisit)
    const canStart = async () => {
      await start.click()
      await expect(end.or(refusal)).toBeVisible()
      if (await end.isVisible()) return true
      await refusal.getByRole("button").click()
      return false
    }
    // The phone may not know yet that it has moved.
    await expect.poll(canStart).toBe(true)

    await end.click()
    await expect(page.getByText(generalErrors.jobsNotDone)).toBeVisible()
    await expect(page.getByRole("alertdialog")).toHaveCount(0)
    await page.getByRole("tab", { name: clientScreen.jobs }).click()
    await page.getByRole("button", { name: "Key account audit" }).click()
    await expect(page.getByRole("img", { name: common.required })).toHaveCount(1)
  })

  test(`clients are put on a day of the calendar and taken off again (${lang})`, async ({ page }) => {
    const namespace = newCompany("calendar", lang)
    await signIn(page, { namespace, lang })
    await startDay(page, lang)
    await openMenu(page, lang)
    await page.getByText(appDrawer.calendar, { exact: true }).click()
    await button(page, common.next).click()
    const day = page.getByRole("tab").nth(3)
    await day.click()

    const [first, second] = (await clientsOf(page, namespace)).slice(unplanned)
    await button(page, clientDetails.addClient).click()
    await button(page, calendar.filter).click()
    await expect(page.getByText(searchScreen.chooseTags, { exact: true })).toBeVisible()
    await button(page, common.back).click()
    for (const { name } of [first!, second!]) {
      await page.getByRole("searchbox").fill(name)
      await page.getByRole("checkbox", { name }).click()
    }
    await button(page, common.submit).click()
    await expect(day).toHaveAttribute("aria-selected", "true")
    await button(page, first!.name).click()

    await page.getByRole("checkbox", { name: first!.name }).click()
    await button(page, `${common.delete} (1)`).click()
    await answer(page, common.ok)
    await expect(button(page, first!.name)).toHaveCount(0)
    await expect(button(page, second!.name)).toBeVisible()

    // When it is opened again, the calendar shows today.
    await openMenu(page, lang)
    await button(page, appDrawer.home).click()
    await openMenu(page, lang)
    await button(page, appDrawer.calendar).click()
    await expect(page.getByRole("tab", { selected: true })).toBeVisible()
  })
}
