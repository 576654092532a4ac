import { readFileSync } from "node:fs"

/**
 * Names the process that started this one, as a text that changes once that process has ended. npm starts programs
 * through a shell, which can outlive npm: on Linux, the text also names the process above that shell.
 */
const starter = () => {
  try {
    const status = readFileSync(`/proc/${process.ppid}/status`, "utf8")
    const aboveShell = /^Name:\tsh\n[\s\S]*^PPid:\t(\d+)/m.exec(status)?.[1]
    return `${process.ppid} ${aboveShell}`
  } catch {
    return `${process.ppid}`
  }
}

// No signal tells that the starter has ended, so look for it regularly, and end this process, too.
const atFirst = starter()
setInterval(() => {
  if (starter() !== atFirst) process.kill(process.pid, "SIGTERM")
}, 500).unref()
