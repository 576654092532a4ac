import { expect, type Page, test } from "@playwright/test"
import { control, type Lang, openApp, signIn, startDay, texts } from "./steps"

type Place = { latitude: number; longitude: number }
const cases = [
  {
    reason: "out_of_geofence",
    lang: "en",
    leave: (page: Page, { latitude, longitude }: Place) =>
      page.context().setGeolocation({ latitude: latitude + 0.01, longitude }),
  },
  {
    reason: "location_turned_off",
    lang: "ar",
    leave: (page: Page) =>
      page.evaluate(`development.fire("location provider", { enabled: false, gps: false, network: false })`),
  },
] as const satisfies { reason: string; lang: Lang; leave: (page: Page, place: Place) => unknown }[]

for (const { reason, lang, leave } of cases) {
  const { activitiesTab, common, mapViewScreen, notifications } = texts[lang]

  test(`a visit that nobody ends, ends by itself: ${reason} (${lang})`, async ({ page }) => {
    const namespace = `automatic-${reason}-${Date.now()}`
    await openApp(page, lang)
    const [[client], [rep]] = [
      (await control(page, namespace, "GET data/clients")).data,
      (await control(page, namespace, "GET data/reps")).data,
    ]
    await control(page, namespace, `PUT data/reps/${rep._id}`, {
      permissions: { ...rep.permissions, auto_close_visit_when_out_of_geo_fence: true },
    })
    const place = { latitude: client.lat, longitude: client.lng }
    await page.context().setGeolocation(place)
    await signIn(page, { namespace, lang })
    await startDay(page, lang)

    await page.getByRole("link", { name: mapViewScreen.searchClients }).click()
    await page.getByRole("button", { name: client.name, exact: true }).click()
    await page.getByRole("link", { name: client.name }).last().click()
    await page.getByRole("button", { name: common.startVisit }).click()
    const running = page.getByText(activitiesTab.activeVisit, { exact: true })
    await expect(running).toBeVisible()

    await leave(page, place)
    const alert = page.getByRole("alertdialog").filter({ hasText: notifications.visitEndedAutomatically })
    await expect(alert).toBeVisible({ timeout: 15_000 })
    await alert.getByRole("button", { name: common.ok }).click()
    await expect(running).toHaveCount(0)
    // Also for a phone that lies in a pocket.
    expect(await page.evaluate(`development.logged("notification")`)).toContainEqual(
      expect.objectContaining({ body: notifications.visitEndedAutomatically }),
    )

    const sent = (call: string) =>
      control(page, namespace, `GET received?call=${encodeURIComponent(`${call} /sales/visit`)}`)
    await expect.poll(() => sent("PUT")).toHaveLength(1)
    const [[start], [end]] = [await sent("POST"), await sent("PUT")]
    expect(end.body).toMatchObject({
      visit_id: start.body.visit_id,
      auto_closed_by_geofence: true,
      auto_closed_by_geofence_reason: reason,
    })
  })
}
