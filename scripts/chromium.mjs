import { execFileSync, spawnSync } from "node:child_process"
import { existsSync } from "node:fs"

const names = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable", "chrome"]

/** Where Chromium is: a setting, then the PATH, then the test library's own copy. */
export async function findChromium() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM
  for (const name of names) {
    const { status, stdout } = spawnSync(process.platform === "win32" ? "where" : "which", [name], {
      encoding: "utf8",
    })
    if (status === 0) return stdout.split("\n")[0].trim()
  }
  const { chromium } = await import("@playwright/test")
  return existsSync(chromium.executablePath()) ? chromium.executablePath() : undefined
}

/** Brings a Chromium by the ways open to this machine, and says so. */
export async function needChromium() {
  const found = await findChromium()
  if (found) return found

  const ways = [
    ["The test library's own download", "npx", ["--no-install", "playwright", "install", "chromium"]],
  ]
  if (process.platform === "linux" && process.getuid?.() === 0) {
    ways.push(["The system's package", "sh", ["-c", "apt-get update && apt-get install -y chromium"]])
  }
  for (const [title, command, args] of ways) {
    console.log(`No Chromium found for the journeys. Trying: ${title} …`)
    try {
      execFileSync(command, args, {
        stdio: ["ignore", "ignore", "inherit"],
        shell: process.platform === "win32",
      })
    } catch {
      console.log(`${title} did not work.`)
    }
    const brought = await findChromium()
    if (brought) return brought
  }
  throw new Error("The journeys need Chromium. Install one, or name it in the setting CHROMIUM.")
}
