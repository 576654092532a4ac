import { spawn } from "node:child_process"
import { install, root } from "./install.mjs"

const options = process.argv.slice(2).filter((option) => option !== "--dev")
const programs = process.argv.includes("--dev")
  ? [
      // Both start anew, or reload, on every change.
      ["node_modules/tsx/dist/cli.mjs", "watch", "--clear-screen=false", "back-office/main.ts", ...options],
      ["node_modules/expo/bin/cli", "start", "--web", "--port", "4500"],
    ]
  : [["--import", "tsx", "scripts/demo.ts", "--open", ...options]]

install()

const env = { ...process.env, EXPO_NO_TELEMETRY: "1", EXPO_OFFLINE: "1" }
const children = programs.map((words) => spawn(process.execPath, words, { cwd: root, stdio: "inherit", env }))

const end = () => {
  for (const child of children) child.kill()
}
// A terminal tells every process of Ctrl-C itself; whatever else ends one of them ends the others too.
process.on("SIGINT", () => {})
for (const signal of ["SIGTERM", "SIGHUP"]) process.on(signal, end)
for (const child of children) {
  child.on("exit", (code) => {
    process.exitCode ||= code ?? 0
    end()
  })
}
