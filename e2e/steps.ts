import { expect, type Page } from "@playwright/test"
import { ar } from "../app/i18n/ar"
import { en } from "../app/i18n/en"

export type Lang = "en" | "ar"
export const texts = { en, ar }

/** Opens the application in a language, as on a phone on which it was chosen. */
export const openApp = async (page: Page, lang: Lang = "en") => {
  await page.addInitScript((chosen) => {
    // This runs at each start, also after the person has chosen another language.
    if (localStorage.getItem("localLang")) return
    localStorage.setItem("localLang", chosen)
    localStorage.setItem("isRTL", `${chosen === "ar"}`)
  }, lang)
  await page.goto("/")
}

type Credentials = {
  /** The company. Give each journey one of its own: then it never meets the others. */
  namespace: string
  user?: string
  password?: string
  isAdmin?: boolean
  lang?: Lang
}

/** Types into the sign-in screen and presses its button. */
export const submitSignIn = async (page: Page, credentials: Credentials) => {
  const { namespace, isAdmin = false, password = "orvanta", lang = "en" } = credentials
  const screen = texts[lang].loginScreen
  const { user = isAdmin ? "admin@demo.example" : "rep" } = credentials
  await page.getByRole("textbox", { name: screen.namespace }).fill(namespace)
  await page.getByRole("textbox", { name: screen.username }).fill(user)
  await page.getByRole("textbox", { name: screen.password }).fill(password)
  if (isAdmin) await page.getByRole("checkbox", { name: screen.loginAsAdmin }).check()
  await page.getByRole("button", { name: screen.login, exact: true }).click()
}

/** Opens the application and signs in. At the end the first screen is there, with all data pulled. */
export const signIn = async (page: Page, credentials: Credentials) => {
  const { lang = "en" } = credentials
  await openApp(page, lang)
  await submitSignIn(page, credentials)
  await expect(page.getByRole("textbox", { name: texts[lang].loginScreen.namespace })).toHaveCount(0, {
    timeout: 30_000,
  })
}

let office: string | undefined

/** Tells the stand-in back office what to do, as `docs/back-office.md` describes it: `"POST faults", { call: … }`. */
export const control = async (page: Page, namespace: string, what: string, body?: object) => {
  // Also while the application is closed.
  office = (await page.evaluate(() => globalThis.orvantaSettings?.backOffice)) ?? office
  const [method = "GET", path] = what.split(" ")
  const answer = await page.request.fetch(`${office}/control/${namespace}/${path}`, { method, data: body })
  expect(answer.ok()).toBe(true)
  const text = await answer.text()
  return text && JSON.parse(text)
}

/** After a first sign-in: through the explanations and into the working day, until the map and the menu are free. */
export const startDay = async (page: Page, lang: Lang = "en") => {
  const { common, mapViewScreen, setupScreen } = texts[lang]
  const press = (name: string) => page.getByRole("button", { name, exact: true }).click()
  await press(common.next)
  await press(common.next)
  await press(setupScreen.gettingStart)
  const start = page.getByRole("button", { name: mapViewScreen.StartDay, exact: true })
  const running = page.getByText(mapViewScreen.workday)
  await expect(start.or(running)).toBeVisible()
  // A back office that has seen this journey before knows that the day runs.
  if (await running.isVisible()) return
  await start.click()
  await page.getByRole("alertdialog").getByRole("button", { name: mapViewScreen.startDay }).click()
  await expect(running).toBeVisible()
}
