import type { Page } from "@playwright/test"
import { startVisit, visitClient } from "../e2e/sales/steps"
import { control, openMenu, submitSignIn, texts } from "../e2e/steps"
import { slowdown, startApp, tapping } from "./browser"
import { median } from "./compare"

const newPage = startApp(4592)
const { activitiesTab, activityItemCard, appDrawer, common, componentsTranslations, salesOrderScreen } =
  texts.en
const { workOrders } = texts.en

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).first()
const product = (page: Page) => page.getByRole("button", { name: /Labneh/ }).first()
const goHome = (page: Page) =>
  page.evaluate(`navigationRef.navigate("drawerStack", { screen: "${appDrawer.home}" })`)
const goToClient = (page: Page) => page.evaluate('navigationRef.navigate("clientScreen")')

type Taken = Awaited<ReturnType<typeof tapping>>
type Tap = {
  title: string
  /** Opens the screen with the target. */
  from: (page: Page) => Promise<unknown>
  target: (page: Page) => ReturnType<typeof button>
  /** A text in what the tap opens. */
  content: string
  /** Closes what would lie over the next tap. */
  close?: (page: Page) => Promise<unknown>
}

const taps: Tap[] = [
  {
    title: "the menu",
    from: goHome,
    target: (page) => button(page, componentsTranslations.showMenu),
    content: appDrawer.unsyncedRequests,
    close: (page) => page.evaluate('navigationRef.dispatch({ type: "CLOSE_DRAWER" })'),
  },
  {
    title: "unsent requests",
    from: async (page) => {
      await goHome(page)
      await openMenu(page)
    },
    target: (page) => button(page, appDrawer.unsyncedRequests),
    content: common.noData,
  },
  {
    title: "work orders",
    from: goHome,
    target: (page) => button(page, workOrders.workOrders),
    content: workOrders.overDue,
  },
  {
    title: "their calendar",
    from: async (page) => {
      await goHome(page)
      await button(page, workOrders.workOrders).click()
      await page.getByText(workOrders.overDue).first().waitFor()
    },
    target: (page) => button(page, appDrawer.calendar),
    content: new Date().toLocaleDateString("en", { month: "long", year: "numeric" }),
  },
  {
    title: "the list of clients",
    from: goHome,
    target: (page) => page.getByRole("link").filter({ visible: true }).first(),
    content: "Street 2,",
  },
  {
    title: "a client",
    from: goHome,
    target: (page) => page.getByRole("link").filter({ visible: true }).last(),
    content: activityItemCard.audit,
  },
  {
    title: "the order catalogue",
    from: goToClient,
    target: (page) => button(page, activityItemCard.salesOrder),
    content: "Labneh",
  },
  {
    title: "a product",
    from: async (page) => {
      await goToClient(page)
      await button(page, activityItemCard.salesOrder).click()
    },
    target: product,
    content: salesOrderScreen.addToBasket,
    close: (page) => page.keyboard.press("Escape"),
  },
  {
    title: "an audit",
    from: goToClient,
    target: (page) => button(page, activityItemCard.audit),
    content: "Labneh",
  },
  {
    title: "the end of a visit",
    from: goToClient,
    target: (page) => button(page, activitiesTab.endVisit),
    content: activitiesTab.areYouSureYouWantEndVisit,
    close: (page) => page.getByRole("alertdialog").getByRole("button").first().click(),
  },
]

const sizes = { small: { clients: 200, products: 28 }, big: { clients: 50_000, products: 10_000 } }
let phones: Record<keyof typeof sizes, Page>

/** A phone in a visit. */
const phone = async (size: keyof typeof sizes) => {
  const page = await newPage()
  const { namespace, client } = await visitClient(page, size, "en")
  await control(page, namespace, "POST reset", sizes[size])
  await submitSignIn(page, { namespace })
  await startVisit(page, client, "en")
  return page
}

test("all are signed in", async () => {
  phones = { small: await phone("small"), big: await phone("big") }
  // The code of the other screens is loaded in the background. Wait until that is done.
  await phones.big.waitForTimeout(10_000)
  process.stdout.write("  from touch to content, and the longest standstill  (ms; at most 400 and 200)\n")
})

test.each(taps)("$title", async ({ title, from, target, content, close }) => {
  const measure = async (page: Page) => {
    await from(page)
    // Wait until the transition to the screen has ended.
    await page.waitForTimeout(700)
    const taken = await tapping(page, target(page), content)
    await close?.(page)
    return taken
  }
  const taken = { small: [] as Taken[], big: [] as Taken[] }
  for (let round = 0; round < 5; round++) {
    taken.small.push(await measure(phones.small))
    taken.big.push(await measure(phones.big))
  }
  const of = (size: keyof typeof sizes, what: keyof Taken) => median(taken[size].map((tap) => tap[what]))
  const [big, small] = [of("big", "content"), of("small", "content")]
  const standstill = Math.max(of("big", "standstill"), of("small", "standstill"))
  const verdict = Math.max(big, small) <= 400 && standstill <= 200 ? "  " : "! "
  process.stdout.write(
    `${verdict}${title.padEnd(24)} ${big.toFixed().padStart(5)} with 50,000 clients, ${small.toFixed().padStart(5)} with 200;${standstill.toFixed().padStart(5)}\n`,
  )
})

test("a start", async () => {
  /** Milliseconds until the map's screen shows its menu. */
  const start = async (page: Page) => {
    await page.reload({ waitUntil: "commit" })
    await button(page, componentsTranslations.showMenu).waitFor()
    return page.evaluate(() => performance.now())
  }
  const taken = { small: [] as number[], big: [] as number[] }
  for (const size of ["small", "big", "small", "big", "small", "big"] as const) {
    const devTools = await phones[size].context().newCDPSession(phones[size])
    await devTools.send("Emulation.setCPUThrottlingRate", { rate: slowdown })
    taken[size].push(await start(phones[size]))
    await devTools.detach()
  }
  const [big, small] = [median(taken.big), median(taken.small)]
  process.stdout.write(
    `  ${"a start".padEnd(24)} ${big.toFixed().padStart(5)} with 50,000 clients, ${small.toFixed().padStart(5)} with 200\n`,
  )
})
