import { spawn } from "node:child_process"
import { parseArgs } from "node:util"
import { install, root } from "./install.mjs"

/*
 * Tests the offline queue with many random histories, each made from its seed: lost answers, answers of a proxy
 * or a public network, time-outs, refusals, writes that a proxy always blocks, a back office with a new address,
 * sign-outs, a full disk, a wrong clock, an application that ends between any two steps. After some time without
 * faults, every write must be stored once in the back office, with its file, or still wait and say why.
 *
 *   npm run prove-queue                                    100,000 histories, an hour or less
 *   npm run prove-queue -- --histories 1 --seed 4711       one of them again
 */
const { values } = parseArgs({
  options: {
    histories: { type: "string", default: "100000" },
    seed: { type: "string", default: "1" },
    processes: { type: "string", default: "4" },
  },
})
install()

const start = Date.now()
const histories = Number(values.histories)
// In short rounds, so that a process never grows old and a failure shows early.
const perRound = 1000
const seeds = Array.from(
  { length: Math.ceil(histories / perRound) },
  (_, round) => Number(values.seed) + round * perRound,
)
const last = Number(values.seed) + histories
let done = 0
let failed = 0

const live = (seed) =>
  new Promise((resolve) => {
    const count = Math.min(perRound, last - seed)
    const config = "app/models/synchronization-store/proof/jest.config.js"
    const jest = spawn("npx", ["--no-install", "jest", "--config", config, "--runInBand", "queue-proof"], {
      cwd: root,
      env: { ...process.env, QUEUE_HISTORIES: `${seed}+${count}` },
      shell: process.platform === "win32",
    })
    let output = ""
    for (const stream of [jest.stdout, jest.stderr]) stream.on("data", (text) => (output += text))
    jest.on("close", (status) => {
      done += count
      if (status) {
        failed++
        console.log(output)
      }
      process.stdout.write(`${done} of ${histories} histories, ${failed} rounds with a mistake\n`)
      resolve()
    })
  })

await Promise.all(
  Array.from({ length: Number(values.processes) }, async () => {
    for (let seed = seeds.shift(); seed !== undefined; seed = seeds.shift()) await live(seed)
  }),
)
console.log(
  `${failed ? "A write was lost or sent twice" : "No write lost, none sent twice"}: ${histories} histories in ${Math.round((Date.now() - start) / 1000)} s`,
)
process.exitCode = failed ? 1 : 0
