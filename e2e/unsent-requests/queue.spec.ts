import { expect, type Page, test } from "@playwright/test"
import {
  chooseClient,
  control,
  endVisit,
  type Lang,
  openSearch,
  received,
  recordsOf,
  sendWaiting,
  signIn,
  startDay,
  texts,
} from "../steps"

/** Where the phone is. */
const here = { lat: 31.9539, lng: 35.9106 }

/** The calls about visits that the back office has received, and how often each came. */
const visitCalls = async (page: Page, namespace: string) =>
  (await received(page, namespace, "P* /sales/visit")).map(({ method, times }) => `${method} ${times}`)
const withCount = (text: string, count: number) => text.replace(/\{\{\w+\}\}/, `${count}`)

for (const lang of ["en", "ar"] as Lang[]) {
  const { activitiesTab, common, netInfo } = texts[lang]

  test(`a visit without network outlives the end of the application and arrives once (${lang})`, async ({
    page,
    context,
  }) => {
    const namespace = `queue-${lang}-${Date.now()}`
    await page.goto("/")
    const [{ _id, name }] = await recordsOf(page, namespace, "clients")
    await control(page, namespace, `PUT data/clients/${_id}`, here)
    await signIn(page, { namespace, lang })
    await startDay(page, lang)
    await openSearch(page, lang)
    await chooseClient(page, name)

    await context.setOffline(true)
    await expect(page.getByText(netInfo.noInternetConnection, { exact: true })).toBeVisible()
    await page.getByRole("button", { name: common.startVisit }).click()
    await endVisit(page, lang)
    await expect(page.getByText(withCount(netInfo.noInternetConnectionWithUnsynced, 2))).toBeVisible()
    await page.close()

    // There is a network again, but the back office doesn't answer yet.
    const office = /\/(sales|main|sso)\//
    await context.route(office, (route) => route.abort())
    await context.setOffline(false)
    const reopened = await context.newPage()
    await reopened.goto("/")
    await reopened.getByRole("link", { name: withCount(netInfo.unsyncedRequests, 2) }).click()
    const start = reopened.getByRole("button", { name: common.startVisit })
    await expect(start.or(reopened.getByRole("button", { name: activitiesTab.endVisit }))).toHaveCount(2)
    await start.click()
    await expect(reopened.getByText("NETWORK_ERROR")).toBeVisible()

    await context.unroute(office)
    await sendWaiting(reopened, 2, lang)
    await expect(reopened.getByText(common.noData)).toBeVisible()
    await expect(reopened.getByRole("link", { name: /\d/ })).toHaveCount(0)
    expect(await visitCalls(reopened, namespace)).toEqual(["POST 1", "PUT 1"])
  })
}
