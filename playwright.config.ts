import { availableParallelism } from "node:os"
import { defineConfig } from "@playwright/test"

/** Several runs at once need a port each: JOURNEYS_PORT. */
const port = Number(process.env.JOURNEYS_PORT ?? 4510)
export default defineConfig({
  testDir: "e2e",
  // Only what hangs takes that long, also on a busy machine.
  timeout: 180_000,
  expect: { timeout: 30_000 },
  fullyParallel: true,
  workers: Math.min(4, availableParallelism()),
  forbidOnly: !!process.env.CI,
  // A journey that only passes the second time is listed as flaky: it still wants its cause found.
  retries: process.env.CI ? 1 : 0,
  reporter: "list",
  use: {
    baseURL: `http://localhost:${port}`,
    locale: "en-GB",
    timezoneId: "Asia/Amman",
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
    deviceScaleFactor: 2,
    geolocation: { latitude: 31.9539, longitude: 35.9106 },
    permissions: ["geolocation", "camera"],
    screenshot: "only-on-failure",
    launchOptions: {
      executablePath: process.env.CHROMIUM ?? "/usr/bin/chromium",
      args: [
        "--use-fake-ui-for-media-stream",
        "--use-fake-device-for-media-stream",
        `--use-file-for-fake-video-capture=${__dirname}/e2e/media/ean13.mjpeg`,
      ],
    },
  },
  webServer: {
    command: `node --import tsx scripts/demo.ts --port ${port} --back-office-port ${port + 100} --folder dist/web-${port}`,
    url: `http://localhost:${port}`,
    timeout: 300_000,
    stdout: "pipe",
    reuseExistingServer: !process.env.CI,
  },
})
