import { spawn } from "node:child_process"
import { once } from "node:events"
import { type Browser, chromium, type Page } from "@playwright/test"

/** The built application in a real browser, beside a back office. Answers how a phone is opened in it. */
export const startApp = (port: number, ...sizes: string[]) => {
  const app = spawn("node", [
    ...["--import", "tsx", "scripts/demo.ts", "--folder", `dist/web-${port}`],
    ...["--port", `${port}`, "--back-office-port", "0", ...sizes],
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
  return () =>
    browser.newPage({
      baseURL: `http://localhost:${port}`,
      viewport: { width: 390, height: 844 },
      geolocation: { latitude: 31.9539, longitude: 35.9106 },
      permissions: ["geolocation"],
    })
}

/** Answers how long the screen was busy while a list ran through so many steps. `begin` brings it to its start. */
export const scrolling = async (page: Page, steps: number, begin: string) => {
  const devTools = await page.context().newCDPSession(page)
  await devTools.send("Performance.enable")
  const busyMs = async () => {
    const { metrics } = await devTools.send("Performance.getMetrics")
    return 1000 * (metrics.find(({ name }) => name === "TaskDuration")?.value ?? 0)
  }
  await page.mouse.move(195, 500)
  return async () => {
    await page.evaluate(begin)
    await page.waitForTimeout(200)
    const before = await busyMs()
    for (let step = 0; step < steps; step++) await page.mouse.wheel(0, 100)
    return (await busyMs()) - before
  }
}
