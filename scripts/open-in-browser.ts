import { spawn } from "node:child_process"

/** Opens an address where there is a screen to open it on. The caller has printed it for everybody else. */
export function openInBrowser(address: string) {
  const hasScreen = process.platform !== "linux" || process.env.DISPLAY || process.env.WAYLAND_DISPLAY
  if (!hasScreen || process.env.CI || process.env.SSH_CONNECTION) return
  const commands: Partial<Record<NodeJS.Platform, [string, ...string[]]>> = {
    darwin: ["open"],
    win32: ["cmd", "/c", "start", ""],
  }
  const [command, ...args] = commands[process.platform] ?? ["xdg-open"]
  const opener = spawn(command, [...args, address], { stdio: "ignore", detached: true })
  opener.on("error", () => console.log(`Open ${address} in a browser.`))
  opener.unref()
}
