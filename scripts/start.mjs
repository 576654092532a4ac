import { spawn } from "node:child_process"
import "./end-with-starter.mjs"
import { freePort } from "./free-port.mjs"
import { install, root } from "./install.mjs"

install()

const isDevelopment = process.argv.includes("--dev")
const options = process.argv.slice(2).filter((option) => option !== "--dev")

// The phone application looks for the back office at this port, unless its build names another.
const usualPort = 4600
const port = await freePort(usualPort)
if (port !== usualPort) {
  const setting = "EXPO_PUBLIC_ORVANTA_BACK_OFFICE_PORT"
  console.log(
    `Port ${usualPort} is taken: the phone application needs ${setting}=${port} to find the back office.`,
  )
  // The demo tells its page the port when it serves it. A development build needs the setting.
  if (isDevelopment) process.env[setting] = port
}

const programs = isDevelopment
  ? [
      // Both start anew, or reload, on every change.
      [
        ...["node_modules/tsx/dist/cli.mjs", "watch", "--clear-screen=false"],
        ...["back-office/main.ts", "--port", port, ...options],
      ],
      ["node_modules/expo/bin/cli", "start", "--web", "--port", await freePort(4500)],
    ]
  : [["--import", "tsx", "scripts/demo.ts", "--open", "--back-office-port", port, ...options]]

const endWithStarter = `--import ${new URL("end-with-starter.mjs", import.meta.url)}`
const env = {
  ...process.env,
  EXPO_NO_TELEMETRY: "1",
  EXPO_OFFLINE: "1",
  // Also for the processes that they start.
  NODE_OPTIONS: `${process.env.NODE_OPTIONS ?? ""} ${endWithStarter}`,
}
const children = programs.map((words) => spawn(process.execPath, words, { cwd: root, stdio: "inherit", env }))

// When one process ends, the others end, too.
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
