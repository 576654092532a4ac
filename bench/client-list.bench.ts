import { spawn } from "node:child_process"
import { once } from "node:events"
import { type Browser, chromium, type Page } from "@playwright/test"
import { control, openApp, startDay, submitSignIn, texts } from "../e2e/steps"
import { compare } from "./compare"

const port = 4590
const app = spawn("node", [
  ...["--import", "tsx", "scripts/demo.ts", "--folder", `dist/web-${port}`],
  ...["--port", `${port}`, "--back-office-port", "0"],
])
let browser: Browser
beforeAll(async () => {
  for await (const text of app.stdout) if (`${text}`.includes("Ctrl-C")) break
  browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? "/usr/bin/chromium" })
})
afterAll(async () => {
  await browser.close()
  app.kill()
  await once(app, "exit")
})

/** A phone that shows the list of its clients. */
const phone = async (clients: number) => {
  const page = await browser.newPage({
    baseURL: `http://localhost:${port}`,
    viewport: { width: 390, height: 844 },
    geolocation: { latitude: 31.9539, longitude: 35.9106 },
    permissions: ["geolocation"],
  })
  const namespace = `bench-${clients}`
  await openApp(page)
  await control(page, namespace, "POST reset", { clients })
  await submitSignIn(page, { namespace })
  await startDay(page)
  await page.getByRole("link", { name: texts.en.mapViewScreen.searchClients }).click()
  return page
}

/** Answers how long the screen was busy while the list ran through its first 400 clients. */
const scrolling = async (page: Page) => {
  const devTools = await page.context().newCDPSession(page)
  await devTools.send("Performance.enable")
  const busyMs = async () => {
    const { metrics } = await devTools.send("Performance.getMetrics")
    return 1000 * (metrics.find(({ name }) => name === "TaskDuration")?.value ?? 0)
  }
  await page.mouse.move(195, 500)
  return async () => {
    // Back to the first page, as after a search.
    await page.evaluate('stores.searchStore.searchClients("", false)')
    await page.waitForTimeout(200)
    const before = await busyMs()
    for (let step = 0; step < 260; step++) await page.mouse.wheel(0, 100)
    return (await busyMs()) - before
  }
}

compare(
  "scrolling the list of 50,000 clients, to 500",
  1.5,
  async () => ({ bare: await scrolling(await phone(500)), ours: await scrolling(await phone(50_000)) }),
  7,
)
