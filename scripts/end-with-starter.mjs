import { readFileSync } from "node:fs"

/** The process that started this one. npm does so through a shell, which would outlive it: on Linux that shows. */
const starter = () => {
  try {
    const status = readFileSync(`/proc/${process.ppid}/status`, "utf8")
    const aboveShell = /^Name:\tsh\n[\s\S]*^PPid:\t(\d+)/m.exec(status)?.[1]
    return `${process.ppid} ${aboveShell}`
  } catch {
    return `${process.ppid}`
  }
}

// Ends with it, however it ended: nobody else would tell.
const atFirst = starter()
setInterval(() => {
  if (starter() !== atFirst) process.kill(process.pid, "SIGTERM")
}, 500).unref()
