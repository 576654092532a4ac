import { performance } from "node:perf_hooks"
import { reaction } from "mobx"
import { AppState } from "react-native"
import { DB } from "../app/database"
import { Environment } from "../app/models/environment"
import { createRootStore } from "../app/models/root-store/root-store"
import { storage } from "../app/platform/storage"
import { Api } from "../app/services/api"
import { compare } from "./compare"
import { bareWorkOf, newPhone, startOffice } from "./transfer"

startOffice("--clients", "50000")

// The application is on the screen.
AppState.currentState = "active"

/** The longest pauses, in milliseconds. */
const longest = { dialog: 0, thread: 0 }
const watch = (name: keyof typeof longest) => {
  let last = performance.now()
  return () => {
    const now = performance.now()
    longest[name] = Math.max(longest[name], now - last)
    last = now
  }
}

const signIn = async () => {
  const { sql, db } = newPhone()
  DB.set(db)
  // Without an earlier sign-in: otherwise the start would pull missing records at the same time.
  await storage.remove("login")
  const { authStore } = createRootStore(new Environment(new Api()))
  const timer = setInterval(watch("thread"), 1)
  const stop = reaction(() => [authStore.loginStepsMessage, authStore.progressCount], watch("dialog"))
  await authStore.login("bench", "rep", "orvanta")
  stop()
  clearInterval(timer)
  DB.realmSync?.close()
  Object.assign(DB, { user: undefined, realmSync: undefined })
  return sql
}

compare(
  "first sign-in with 50,000 clients",
  1.5,
  async () => {
    const bare = await bareWorkOf(signIn)
    // Don't count the first sign-in, for which the stand-in searches the representative's clients among all.
    Object.assign(longest, { dialog: 0, thread: 0 })
    return { bare, ours: signIn }
  },
  5,
)

test("its dialog moves", () => {
  for (const [name, pause] of Object.entries({
    "longest standstill of its dialog": longest.dialog,
    "longest standstill of the program": longest.thread,
  })) {
    const verdict = pause <= 500 ? "  " : "! "
    process.stdout.write(`${verdict}${name.padEnd(52)} ${pause.toFixed(0).padStart(6)}   (ms; at most 500)\n`)
  }
})
