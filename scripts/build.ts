import { spawnSync } from "node:child_process"
import { existsSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs"
import { join } from "node:path"

const inputs = [
  "app",
  "modules",
  "public",
  "index.ts",
  "app.json",
  "babel.config.js",
  "metro.config.js",
  "package-lock.json",
]

/** Builds the application for the browser, unless nothing has changed since the last build in the folder. */
export function buildForBrowser(output: string) {
  const mark = `${output}/.built-from`
  const settings = Object.entries(process.env).filter(([name]) => name.startsWith("EXPO_PUBLIC_"))
  const now = JSON.stringify([settings.sort(), inputs.flatMap(filesBelow)])
  if (existsSync(mark) && readFileSync(mark, "utf8") === now) return

  console.log("Building the application …")
  rmSync(output, { recursive: true, force: true })
  const built = spawnSync(
    "npx",
    ["--no-install", "expo", "export", "--platform", "web", "--output-dir", output],
    {
      encoding: "utf8",
      env: { ...process.env, EXPO_NO_TELEMETRY: "1", EXPO_OFFLINE: "1" },
      shell: process.platform === "win32",
    },
  )
  if (built.status !== 0) throw new Error(`The build failed:\n${built.stdout}\n${built.stderr}`)
  writeFileSync(mark, now)
}

function filesBelow(path: string): [string, number, number][] {
  // The build itself copies packages into `public/packages`: the lock file shows their changes.
  if (!existsSync(path) || path.includes(".test.") || path === join("public", "packages")) return []
  const { mtimeMs, size } = statSync(path)
  if (!statSync(path).isDirectory()) return [[path, size, mtimeMs]]
  return readdirSync(path)
    .sort()
    .flatMap((name) => filesBelow(join(path, name)))
}
