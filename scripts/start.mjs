import { spawn } from "node:child_process"
import "./end-with-starter.mjs"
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

const endWithStarter = `--import ${new URL("end-with-starter.mjs", import.meta.url)}`
const env = {
  ...process.env,
  EXPO_NO_TELEMETRY: "1",
  EXPO_OFFLINE: "1",
  // For whatever they start in turn, too.
  NODE_OPTIONS: `${process.env.NODE_OPTIONS ?? ""} ${endWithStarter}`,
}
const children = programs.map((words) => spawn(process.execPath, words, { cwd: root, stdio: "inherit", env }))

// Whatever ends one of them ends the others too.
const end = () => {
  for (const child of children) child.kill()
}
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.on(signal, end)
for (const child of children) {
  child.on("exit", (code) => {
    process.exitCode ||= code ?? 0
    end()
  })
}
