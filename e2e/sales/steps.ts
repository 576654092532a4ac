import { expect, type Page } from "@playwright/test"
import { beginVisitOf, control, type Lang, openApp, recordsOf, startDay, texts } from "../steps"

type Client = { _id: string; name: string; payment_type: string; lat: number; lng: number }

/** Opens the application at the place of a client who buys on credit. */
export const visitClient = async (page: Page, journey: string, lang: Lang) => {
  const namespace = `${journey}-${lang}-${Date.now()}`
  await openApp(page, lang)
  const clients: Client[] = await recordsOf(page, namespace, "clients")
  const client = clients.find(({ payment_type }) => payment_type === "credit")!
  await page.context().setGeolocation({ latitude: client.lat, longitude: client.lng })
  return { namespace, client }
}

/** Changes the rights of the representative. Only the next sign-in reads them. */
export const permit = async (page: Page, namespace: string, changes: object) => {
  const [{ _id, permissions }] = await recordsOf(page, namespace, "reps")
  await control(page, namespace, `PUT data/reps/${_id}`, { permissions: { ...permissions, ...changes } })
}

/** After a first sign-in: starts the working day and a visit of the client. */
export const startVisit = async (page: Page, client: Client, lang: Lang) => {
  const { activitiesTab } = texts[lang]
  await startDay(page, lang)
  await beginVisitOf(page, client.name, lang)
  await expect(page.getByRole("button", { name: activitiesTab.endVisit, exact: true })).toBeVisible()
}

export const press = (page: Page, name: string) =>
  page.getByRole("button", { name, exact: true }).last().click()

export const inBasket = (page: Page, lang: Lang) =>
  page.getByRole("link", { name: texts[lang].salesOrderScreen.basket })
export const product = (page: Page, lang: Lang, index: number) =>
  page.getByRole("button", { name: { en: ["Labneh", "Butter"], ar: ["لبنة", "زبدة"] }[lang][index] }).first()

type Choice = { unit?: string; quantity?: number }

/** Opens a product of the catalogue and adds it to the basket. */
export const addProduct = async (page: Page, lang: Lang, index: number, choice: Choice = {}) => {
  const { unit = "Piece", quantity = 1 } = choice
  // As the keyboard of that language writes it.
  const typed = quantity.toLocaleString(lang === "ar" ? "ar-u-nu-arab" : "en")
  await product(page, lang, index).click()
  await page.getByRole("radio", { name: unit, exact: true }).click()
  await page.getByRole("textbox", { name: texts[lang].SalesTransferScreen.quantity }).fill(typed)
  // A double press must add the product only once.
  await page
    .getByRole("button", { name: texts[lang].salesOrderScreen.addToBasket })
    .evaluate((button: HTMLElement) => {
      button.click()
      button.click()
    })
  await expect(page.getByRole("button", { name: texts[lang].salesOrderScreen.addToBasket })).toHaveCount(0)
}

/** Leaves less of the basket's first product in the van than the phone knows. */
export const leaveInVan = async (page: Page, namespace: string, qty: number) => {
  const { items, origin_warehouse: van } = JSON.parse(
    await page.evaluate("JSON.stringify(stores.salesStore.invoice)"),
  )
  const goods = `variant_id=${items[0].variant.variant_id}&warehouse_id=${van}`
  const { data } = await control(page, namespace, `GET data/inventory?${goods}`)
  await control(page, namespace, `PUT data/inventory/${data[0]._id}`, { qty })
}
