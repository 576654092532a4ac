import { spawnSync } from "node:child_process"
import {
  chmodSync,
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from "node:fs"
import { tmpdir } from "node:os"
import { delimiter, join } from "node:path"

let project: string
const at = (...path: string[]) => join(project, ...path)

beforeEach(() => {
  project = mkdtempSync(join(tmpdir(), "first-hour-"))
  for (const folder of ["scripts", "bin"]) mkdirSync(at(folder))
  cpSync(join(__dirname, "install.mjs"), at("scripts", "install.mjs"))
  writeFileSync(at("package.json"), JSON.stringify({ engines: { node: ">=20.19.4" } }))
  writeFileSync(at("package-lock.json"), "first")
})
afterEach(() => rmSync(project, { recursive: true }))

/** Runs the installation with a stand-in for npm. Answers how it ended, and the arguments that npm got. */
const start = (npm: "installs" | "is ended half-way", prelude = "") => {
  const finish = npm === "installs" ? "touch node_modules/.package-lock.json" : "exit 1"
  writeFileSync(at("bin", "npm"), `#!/bin/sh\necho "$@" >> calls\nmkdir -p node_modules\n${finish}\n`)
  chmodSync(at("bin", "npm"), 0o755)
  rmSync(at("calls"), { force: true })
  const program = `${prelude}; const { install } = await import("./scripts/install.mjs"); install()`
  const { status, stderr } = spawnSync(process.execPath, ["--input-type=module", "--eval", program], {
    cwd: project,
    encoding: "utf8",
    env: { ...process.env, PATH: `${at("bin")}${delimiter}${process.env.PATH}` },
  })
  return {
    status,
    stderr,
    npm: existsSync(at("calls")) ? readFileSync(at("calls"), "utf8").trim() : undefined,
  }
}

test("packages are installed once, again after a change, and anew when an installation was ended half-way", () => {
  const interrupted = start("is ended half-way")
  expect(interrupted).toMatchObject({ status: 1, npm: "ci" })
  expect(interrupted.stderr).toMatch(/^The packages could not be installed\..*\n$/)
  expect(start("installs").npm).toBe("ci")
  expect(start("installs").npm).toBeUndefined()

  writeFileSync(at("package-lock.json"), "second")
  expect(start("is ended half-way").npm).toBe("install --no-save")
  expect(start("installs").npm).toBe("ci")
})

test("a Node.js that is too old is told in a sentence", () => {
  const old = `Object.defineProperty(process, "versions", { value: { node: "20.9.0" } })`
  const { status, stderr, npm } = start("installs", old)
  expect({ status, npm }).toEqual({ status: 1, npm: undefined })
  expect(stderr).toMatch(/^Node\.js 20\.19\.4 or newer is needed, and this is 20\.9\.0\..*\n$/)
})
