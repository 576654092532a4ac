import { spawn } from "node:child_process"
import { once } from "node:events"
import { type Browser, chromium, type Locator, type Page } from "@playwright/test"
import { control, openApp, startDay, submitSignIn } from "../e2e/steps"

/**
 * Starts the built application and a back office. Answers a function that opens a phone's page in a browser.
 */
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
  return async () => {
    const page = await browser.newPage({
      baseURL: `http://localhost:${port}`,
      viewport: { width: 390, height: 844 },
      geolocation: { latitude: 31.9539, longitude: 35.9106 },
      permissions: ["geolocation"],
    })
    // A first sign-in with 50,000 clients takes minutes on a busy machine.
    page.setDefaultTimeout(500_000)
    return page
  }
}

/** Signs in at a company of this size and starts the working day. */
export const startDayAt = async (
  page: Page,
  namespace: string,
  size: { clients?: number; products?: number },
) => {
  await openApp(page)
  await control(page, namespace, "POST reset", size)
  await submitSignIn(page, { namespace })
  await startDay(page)
}

/**
 * Answers a function that measures how long the page is busy while a list is scrolled. `begin` is run before
 * each measurement, to reset the list.
 */
export const scrolling = async (page: Page, pixels: number, begin: string) => {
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
    for (let y = 0; y < pixels; y += 400) await page.mouse.wheel(0, 400)
    return (await busyMs()) - before
  }
}

type Traced = { name: string; pid: number; tid: number; ts: number; dur: number; tts: number; tdur: number }

/** How many times slower a phone's processor is taken to be than that of this machine. */
export const slowdown = 4

/**
 * Answers how long a touch takes until its content is drawn, and the longest time for which the page is
 * blocked, in milliseconds of a phone. Only processor time is counted, so that a busy machine doesn't change
 * it.
 */
export const tapping = async (page: Page, target: Locator, content: string) => {
  await target.waitFor()
  await page.evaluate((text) => {
    const look = () => {
      const isThere = [...document.querySelectorAll("[dir]")].some(
        (part) => part.textContent?.includes(text) && part.checkVisibility({ visibilityProperty: true }),
      )
      if (!isThere) return void requestAnimationFrame(look)
      // It is drawn by the next frame.
      requestAnimationFrame(() => setTimeout(() => performance.mark("drawn")))
    }
    const touched = () => {
      performance.clearMarks()
      performance.mark("touched")
      requestAnimationFrame(look)
    }
    addEventListener("pointerdown", touched, { once: true, capture: true })
  }, content)

  const devTools = await page.context().newCDPSession(page)
  const events: Traced[] = []
  devTools.on("Tracing.dataCollected", ({ value }) => events.push(...(value as unknown[] as Traced[])))
  const hasEnded = new Promise((resolve) => devTools.once("Tracing.tracingComplete", resolve))
  const includedCategories = ["blink.user_timing", "disabled-by-default-devtools.timeline"]
  await devTools.send("Tracing.start", { traceConfig: { includedCategories }, transferMode: "ReportEvents" })
  await target.click()
  await page.waitForFunction(() => performance.getEntriesByName("drawn").length > 0)
  // Also record the work that follows, since it can delay the next touch.
  await page.waitForTimeout(500)
  await devTools.send("Tracing.end")
  await hasEnded
  await devTools.detach()

  const [touched, drawn] = ["touched", "drawn"].map((mark) => events.find(({ name }) => name === mark))
  if (!touched || !drawn) throw new Error("The browser has recorded no touch")
  const tasks = events.filter(
    ({ name, pid, tid, ts, dur }) =>
      name === "RunTask" && pid === touched.pid && tid === touched.tid && ts + dur > touched.ts,
  )
  const busy = tasks
    .filter(({ ts }) => ts < drawn.ts)
    .reduce((sum, { ts, dur }) => sum + Math.min(ts + dur, drawn.ts) - Math.max(ts, touched.ts), 0)
  const waited = drawn.ts - touched.ts - busy
  return {
    content: (slowdown * (drawn.tts - touched.tts) + waited) / 1000,
    standstill: (slowdown * Math.max(...tasks.map(({ tdur }) => tdur))) / 1000,
  }
}
