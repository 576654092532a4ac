import { expect, type Page, test } from "@playwright/test"
import {
  beginVisitOf,
  control,
  type Lang,
  openApp,
  received,
  recordsOf,
  signIn,
  startDay,
  texts,
} from "../steps"

type Place = { latitude: number; longitude: number }
const cases = [
  {
    reason: "out_of_geofence",
    told: "visitEndedAutomatically",
    lang: "en",
    leave: (page: Page, { latitude, longitude }: Place) =>
      page.context().setGeolocation({ latitude: latitude + 0.01, longitude }),
  },
  {
    reason: "location_turned_off",
    told: "visitEndedWithoutPosition",
    lang: "ar",
    leave: (page: Page) =>
      page.evaluate(`development.fire("location provider", { enabled: false, gps: false, network: false })`),
  },
] as const satisfies {
  reason: string
  told: string
  lang: Lang
  leave: (page: Page, place: Place) => unknown
}[]

for (const { reason, told, lang, leave } of cases) {
  const { activitiesTab, common, notifications } = texts[lang]

  test(`a visit that nobody ends, ends by itself: ${reason} (${lang})`, async ({ page }) => {
    const namespace = `automatic-${reason}-${Date.now()}`
    await openApp(page, lang)
    const [client] = await recordsOf(page, namespace, "clients")
    const [rep] = await recordsOf(page, namespace, "reps")
    await control(page, namespace, `PUT data/reps/${rep._id}`, {
      permissions: { ...rep.permissions, auto_close_visit_when_out_of_geo_fence: true },
    })
    const place = { latitude: client.lat, longitude: client.lng }
    await page.context().setGeolocation(place)
    await signIn(page, { namespace, lang })
    await startDay(page, lang)

    await beginVisitOf(page, client.name, lang)
    const running = page.getByText(activitiesTab.activeVisit, { exact: true })
    await expect(running).toBeVisible()

    await leave(page, place)
    const alert = page.getByRole("alertdialog").filter({ hasText: notifications[told] })
    await expect(alert).toBeVisible()
    await alert.getByRole("button", { name: common.ok }).click()
    await expect(running).toHaveCount(0)
    // A notification says the same, for a phone in a pocket.
    expect(await page.evaluate(`development.logged("notification")`)).toContainEqual(
      expect.objectContaining({ body: notifications[told] }),
    )

    await expect.poll(() => received(page, namespace, "PUT /sales/visit")).toHaveLength(1)
    const [start] = await received<{ visit_id: string }>(page, namespace, "POST /sales/visit")
    const [end] = await received(page, namespace, "PUT /sales/visit")
    expect(end?.body).toMatchObject({
      visit_id: start?.body.visit_id,
      auto_closed_by_geofence: true,
      auto_closed_by_geofence_reason: reason,
    })
  })
}
