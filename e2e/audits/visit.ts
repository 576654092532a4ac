import { expect, type Page } from "@playwright/test"
import { beginVisitOf, control, type Lang, openApp, received, recordsOf, signIn, startDay } from "../steps"

/** Begins a visit of a client with must-stock lists. Only the second representative has jobs there. */
export const visit = async (page: Page, lang: Lang, namespace: string, user: "rep" | "rep2" = "rep") => {
  await openApp(page, lang)
  const client = (await recordsOf(page, namespace, "clients"))[1]
  const assigned_to = (await recordsOf(page, namespace, "reps")).slice(0, 2)
  await control(page, namespace, `PUT data/clients/${client._id}`, { assigned_to })
  await page.context().setGeolocation({ latitude: client.lat, longitude: client.lng })
  await signIn(page, { namespace, lang, user })
  await startDay(page, lang)
  await beginVisitOf(page, client.name, lang)
  await expect.poll(() => received(page, namespace, "POST /sales/visit")).toHaveLength(1)
}
