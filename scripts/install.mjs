import { execFileSync } from "node:child_process"
import { existsSync, readFileSync, writeFileSync } from "node:fs"
import { fileURLToPath } from "node:url"

export const root = fileURLToPath(new URL("..", import.meta.url))
// On Windows npm is a script that only a shell can run.
const options = { cwd: root, stdio: "inherit", shell: process.platform === "win32" }
const mark = new URL("../node_modules/.installed", import.meta.url)

/** Installs the packages when the lock file has changed since the last time, so that later starts are quick. */
export function install() {
  const wanted = readFileSync(new URL("../package-lock.json", import.meta.url), "utf8")
  if (read(mark) === wanted) return
  console.log("Installing packages (about a minute the first time) …")
  const isFirst = !existsSync(new URL("../node_modules", import.meta.url))
  execFileSync("npm", isFirst ? ["ci"] : ["install", "--no-save"], options)
  writeFileSync(mark, wanted)
}

/** Runs a program of an installed package and ends this process if it fails. */
export function run(program, ...args) {
  try {
    execFileSync("npx", ["--no-install", program, ...args], options)
  } catch (error) {
    process.exit(error.status || 1)
  }
}

function read(file) {
  try {
    return readFileSync(file, "utf8")
  } catch {
    return undefined
  }
}
