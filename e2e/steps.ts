import { expect, type Locator, type Page } from "@playwright/test"
import { ar } from "../app/i18n/ar"
import { en } from "../app/i18n/en"

export type Lang = "en" | "ar"
export const texts = { en, ar }

/** Records the texts of toasts: on a busy machine, a toast can be gone before the test looks for it. */
const noteToasts = () => {
  const said: string[] = []
  Object.assign(globalThis, { said })
  const note = (node: Node) => {
    if (!(node instanceof HTMLElement)) return
    for (const toast of [node, ...node.querySelectorAll("*")])
      if (toast.role === "alert") said.push(toast.textContent)
  }
  new MutationObserver((changes) => {
    for (const { addedNodes } of changes) addedNodes.forEach(note)
  }).observe(document, { childList: true, subtree: true })
}

/** Waits for a toast, also for one that is gone already. Each is found once. */
export const expectToast = (page: Page, text: string) =>
  expect
    .poll(
      () =>
        page.evaluate((wanted) => {
          const said: string[] = Reflect.get(globalThis, "said")
          const place = said.findIndex((toast) => toast.includes(wanted))
          return said.splice(place, place < 0 ? 0 : 1).length
        }, text),
      { message: `toast "${text}"` },
    )
    .toBe(1)

/** Opens the application in a language, as if it had been chosen before. */
export const openApp = async (page: Page, lang: Lang = "en") => {
  await page.context().addInitScript(noteToasts)
  await page.addInitScript((chosen) => {
    // This runs at each start, also after the test has chosen another language.
    if (localStorage.getItem("localLang")) return
    localStorage.setItem("localLang", chosen)
    localStorage.setItem("isRTL", `${chosen === "ar"}`)
  }, lang)
  await page.goto("/")
}

type Credentials = {
  /** The company. Give each test one of its own, so that tests don't share records. */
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

/** Waits for the first screen. Before that, all data is pulled, which takes long on a busy machine. */
export const letIn = (page: Page, lang: Lang = "en") =>
  expect(page.getByRole("textbox", { name: texts[lang].loginScreen.namespace })).toHaveCount(0, {
    timeout: 120_000,
  })

/** Opens the application and signs in. */
export const signIn = async (page: Page, credentials: Credentials) => {
  const { lang = "en" } = credentials
  await openApp(page, lang)
  await submitSignIn(page, credentials)
  await letIn(page, lang)
}

let office: string | undefined

/** Tells the stand-in back office what to do, as `docs/back-office.md` describes it: `"POST faults", { call: … }`. */
export const control = async (page: Page, namespace: string, what: string, body?: object) => {
  // Keep the address for calls while no page of the application is open.
  office = (await page.evaluate(() => globalThis.orvantaSettings?.backOffice)) ?? office
  const [method = "GET", path] = what.split(" ")
  const answer = await page.request.fetch(`${office}/control/${namespace}/${path}`, { method, data: body })
  expect(answer.ok()).toBe(true)
  const text = await answer.text()
  return text && JSON.parse(text)
}

/** What the back office received of a call, such as "POST /sales/visit". */
export const received = <Body = object>(
  page: Page,
  namespace: string,
  call: string,
): Promise<{ method: string; times: number; body: Body }[]> =>
  control(page, namespace, `GET received?${new URLSearchParams({ call })}`)

/** The records of a company at the back office. */
export const recordsOf = async (page: Page, namespace: string, table: string) =>
  (await control(page, namespace, `GET data/${table}?per_page=100`)).data

/**
 * Blocks all requests to the back office, while the application itself can still be loaded, as on a phone.
 */
export const cutBackOffice = async (page: Page) => {
  const context = page.context()
  const { port } = new URL((await page.evaluate(() => globalThis.orvantaSettings?.backOffice)) ?? "")
  const isOffice = (url: URL) => url.port === port
  await context.route(isOffice, (route) => route.abort())
  await context.routeWebSocket(isOffice, (socket) => socket.close())
  return () => context.unrouteAll()
}

/** Sends the listed requests, unless the application has already sent them by itself. */
export const sendWaiting = (page: Page, count: number, lang: Lang = "en") => {
  const name = texts[lang].unsynedReuestScreen.syncRequests.replace("{{requestsNumber}}", `${count}`)
  const nothingWaits = page.getByText(texts[lang].common.noData)
  return page.getByRole("button", { name, exact: true }).or(nothingWaits).click()
}

/** Presses a button in the system's dialog. */
export const answer = (page: Page, name: string) =>
  page.getByRole("alertdialog").getByRole("button", { name }).click()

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
  // After an earlier run of the test, the day is running already.
  if (await running.isVisible()) return
  await start.click()
  await answer(page, mapViewScreen.startDay)
  await expect(running).toBeVisible()
}

export const openMenu = (page: Page, lang: Lang = "en") =>
  page.getByRole("button", { name: texts[lang].componentsTranslations.showMenu }).click()

/** From the map to the list of clients. */
export const openSearch = (page: Page, lang: Lang = "en") =>
  page.getByRole("link", { name: texts[lang].mapViewScreen.searchClients }).click()

/** The rows of the list for clients with this name. */
export const clientRow = (page: Page, name: string) =>
  page.getByRole("button").filter({ has: page.getByText(name, { exact: true }) })

/** Chooses a client in the list and opens the client's page. */
export const chooseClient = async (page: Page, name: string) => {
  await clientRow(page, name).first().click()
  await page.getByRole("link", { name }).last().click()
}

/** From the map into a visit of a client. */
export const beginVisitOf = async (page: Page, name: string, lang: Lang = "en") => {
  await openSearch(page, lang)
  await chooseClient(page, name)
  await page.getByRole("button", { name: texts[lang].common.startVisit, exact: true }).click()
}

/** Ends the visit with the first feedback option. */
export const endVisit = async (page: Page, lang: Lang = "en") => {
  const { activitiesTab, common } = texts[lang]
  await page.getByRole("button", { name: activitiesTab.endVisit, exact: true }).click()
  await answer(page, activitiesTab.endVisit)
  await page.getByRole("dialog").getByRole("radio").first().click()
  await page.getByRole("button", { name: common.submit }).click()
}

/** Takes a photo with the open camera, which may not be ready for the first press. */
export const takePhoto = (page: Page, lang: Lang = "en") =>
  expect(async () => {
    const camera = page.getByRole("dialog")
    const { common, photoScreen } = texts[lang]
    const confirm = camera.getByRole("button", { name: common.confirm })
    if (!(await confirm.isVisible()))
      await camera.getByRole("button", { name: photoScreen.takePhoto }).click({ timeout: 1000 })
    await expect(confirm).toBeVisible({ timeout: 1000 })
  }).toPass()

/** Chooses a past day in the open calendar. */
export const chooseDay = async (page: Page, day: string) => {
  const previous = page.getByTestId(/leftArrow$/)
  const date = page.getByTestId(new RegExp(`${day}$`))
  await expect(previous).toBeVisible()
  while (!(await date.isVisible())) await previous.click()
  await date.click()
}

/**
 * Waits until a control that has just appeared takes presses: at first, they are ignored as double presses.
 * `click` on a control waits by itself, a click at a position on the page doesn't.
 */
export const untilPressable = (control: Locator) => control.click({ trial: true })

/** Draws a line across a canvas. */
export const drawAcross = async (page: Page, canvas: string) => {
  const paper = page.getByRole("img", { name: canvas })
  await untilPressable(paper)
  const box = await paper.boundingBox()
  if (!box) throw new Error("There is nothing to draw on")
  const y = box.y + box.height / 2
  await page.mouse.move(box.x + box.width / 4, y)
  await page.mouse.down()
  await page.mouse.move(box.x + (box.width * 3) / 4, y, { steps: 10 })
  await page.mouse.up()
}

/** Opens a section of the gallery of shared components. */
export const openGallery = (page: Page, section: string, lang: Lang = "en") =>
  page.goto(`/?${new URLSearchParams({ gallery: section, lang })}`)
