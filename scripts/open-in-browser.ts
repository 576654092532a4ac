import { spawn } from "node:child_process"

/** Opens an address in a browser, if this machine has a screen. The caller prints the address in any case. */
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
