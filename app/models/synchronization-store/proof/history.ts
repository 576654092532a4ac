import { URL, URLSearchParams } from "node:url"
import { issue } from "../../../../back-office/tokens"
import type { ValuesOf } from "../../../database/engine/types"
import { recordIds } from "../../../database/record-ids"
import { database } from "../../../database/records"
import { sweepFiles } from "../../../helpers/kept-files-helper"
import { signedInPhone } from "../../../services/api/testing"
import { generateUUID } from "../../../utils/ids"
import { chanceFrom } from "./chance"
import { Clock } from "./clock"
import { activities, client, contentOf, deeds, jobs, type Write } from "./deeds"
import { phoneFiles } from "./files"
import { hasArrived, isHeldUp, isKept, jobMistakes, mistakesIn } from "./judge"
import { hindrances, Line, office, world } from "./line"
import { Run, representative, storage } from "./phone"

const firstDay = Date.UTC(2025, 5, 2, 8)
const hour = 3_600_000
/** Each seed has its own date. After so many, the dates start over, since a `Date` has a latest year. */
const days = 100_000
const clock = new Clock(firstDay)
let account: ValuesOf<"User"> = {}

/** Once for all histories: they share a clock and a sign-in. */
export async function prepare() {
  clock.install()
  Object.assign(globalThis, { fetch: office.fetch })
  // The phone's own class for addresses takes many times as long as that of Node.
  Object.assign(globalThis, { URL, URLSearchParams })
  await signedInPhone("proof")
  account = { ...database().get("User", recordIds.USER_SCHEMA_ID) }
}

/** A day of a representative, with everything that can go wrong: the network, the back office, the phone. */
export class Day {
  private readonly chance: ReturnType<typeof chanceFrom>
  private readonly line: Line
  private run: Run
  private readonly writes: Write[] = []
  private readonly mistakes: string[] = []
  private visit: string | undefined
  /**
   * The kinds of writes that are under way. Only one client is edited at a time, and nothing else is done during a
   * payment.
   */
  private readonly doing = new Set<Write["kind"]>()

  constructor(seed: number) {
    world.reset()
    storage.clear()
    phoneFiles.forgetAll()
    // Each history has its own date. So it runs the same when it is repeated alone, and no token comes twice: the
    // transport remembers which token replaced which.
    clock.now = firstDay + (seed % days) * 24 * hour
    clock.error = 0
    this.signIn()
    storage.save("Preferences", { _id: recordIds.PREFERENCES_ID, userRole: "user" })
    storage.save("Client", { client_id: client })
    this.chance = chanceFrom(seed)
    this.line = new Line(clock, this.chance, this.chance.oneOf([0, 0.1, 0.3, 0.6]))
    this.run = this.open()
    representative.isAsked = (ways) => setTimeout(this.chance.oneOf(ways), this.chance.upTo(5000))
  }

  private signIn() {
    storage.save("User", {
      ...account,
      ...issue(world, "user", account.user_id ?? ""),
      logged_out_by: "NONE",
    })
  }

  /** Runs the day, and answers the mistakes that are found at its end. */
  async live() {
    const { chance, line, run } = this
    for (let events = 3 + chance.upTo(20); events > 0; events--) {
      this.something()
      await clock.run(chance.oneOf([0, 50, 5000, 60_000]))
      if (this.run.isOver) await this.openAgain()
    }
    // In the evening everything works again, and the representative does nothing more.
    line.mend()
    // Late failures may still arrive.
    await clock.run(60_000)
    while (this.run.isOver) await this.openAgain()
    Object.assign(this.run, { isImmortal: true, isFull: false } satisfies Partial<typeof run>)
    void this.run.stores.networkInfoStore.changeReachability(true)
    await this.othersPass()
    await clock.run(6 * hour)

    const { unsyncedRequestsStore } = this.run.stores
    await unsyncedRequestsStore.getUnsyncedRequestsFromRealm()
    const shown = unsyncedRequestsStore.unsyncedRequests.map(({ sync_id }) => sync_id)
    await sweepFiles()
    return [
      ...line.mistakes,
      ...this.mistakes,
      ...jobMistakes(this.writes),
      ...(await mistakesIn(this.distinctWrites(), line, shown)),
    ]
  }

  /** A payment that replaces a refused one is the same write, with its id. */
  private distinctWrites() {
    const ids = this.writes.map(({ body }) => body.sync_id)
    return this.writes.filter((_, index) => ids.indexOf(ids[index]!) === index)
  }

  /** A write that the network blocks holds up its visit until the phone has seen enough other writes arrive. */
  private async othersPass() {
    const { line, run, writes } = this
    const kept = [...line.refused.values()].filter((hindrance) => hindrance !== "office")
    for (let notes = 20 * kept.length; notes > 0 && isHeldUp(); notes--) {
      const write: Write = { kind: "note", body: { sync_id: generateUUID(), time: ++clock.now } }
      writes.push(write)
      void deeds.note.do(write.body, run)
      write.word = "safe"
      await clock.run(5 * 60_000)
    }
  }

  private something() {
    const { chance, line, run, visit } = this
    if (chance.is(0.1)) world.changeTokens({ expire: true, refuseRenewals: chance.is(0.2) })
    else if (chance.is(0.05)) clock.error = chance.oneOf([-26, -1, 0, 1, 26]) * hour
    else if (chance.is(run.isFull ? 0.5 : 0.03)) run.isFull = !run.isFull
    else if (chance.is(0.2)) {
      line.isUp = !line.isUp
      void run.stores.networkInfoStore.changeReachability(line.isUp)
    } else if (chance.is(0.15)) {
      line.areBooksClosed = !line.areBooksClosed
      // The representative tries the refused requests again.
      void run.stores.synchronizationStore.syncUnsycedRequests()
    } else if (chance.is(visit ? 0.2 : 0.7)) this.work(visit ? "end" : "start")
    // Payments are frequent, since only they wait for each other across visits.
    else this.work(chance.is(line.areBooksClosed ? 0.5 : 0.25) ? "payment" : chance.oneOf(activities))
  }

  private work(kind: Write["kind"]) {
    const { run, chance, line, writes } = this
    if (this.doing.has("payment") || (kind === "client" && this.doing.has(kind))) return
    if (kind === "start") this.visit = generateUUID()
    const { changes, isCall } = deeds[kind]
    const visit_id = changes ? undefined : this.visit
    const body: Write["body"] = { sync_id: generateUUID(), visit_id, time: ++clock.now }
    if (kind === "job") body.job_id = jobs[writes.filter((write) => write.kind === "job").length]
    if (kind === "end") this.visit = undefined

    const write: Write = { kind, body }
    writes.push(write)
    // Both kinds are sent under another id than their own.
    const canBeRefused = kind !== "client" && kind !== "reminder"
    if (canBeRefused && chance.is(0.05)) line.refused.set(body.sync_id, chance.oneOf(hindrances))
    if (canBeRefused && kind !== "shared" && chance.is(0.03)) line.refusedFiles.add(contentOf(write))

    this.doing.add(kind)
    const work = deeds[kind].do(body, run)
    const end = async (isDone: boolean) => {
      if (run.isOver) return
      this.doing.delete(kind)
      // Only the answer to a call of the back office doesn't tell whether the write is stored.
      if (!isCall && !(isDone && !changes && chance.is(0.5))) {
        write.word = isDone ? "safe" : "not stored"
        return
      }
      const { state } = await run.stores.synchronizationStore.deliver(body.sync_id)
      if (state === "accepted" && !hasArrived(write))
        this.mistakes.push(`${kind} hasn't arrived, as was said`)
      write.word = state === "not stored" ? state : "safe"
    }
    work
      .then(
        () => end(true),
        () => end(false),
      )
      .catch(() => {})
  }

  private open() {
    const run = new Run(this.chance.is(0.5) ? this.chance.upTo(500) : Number.POSITIVE_INFINITY)
    this.line.connect(run)
    run.start(this.line.isUp)
    return run
  }

  private async openAgain() {
    await clock.settle()
    clock.forgetPhone()
    // An interrupted write is either on the phone or at the back office, or it never began.
    for (const write of this.writes) write.word ??= isKept(write) ? "safe" : "not stored"
    this.mistakes.push(...jobMistakes(this.writes))
    const start = this.writes.find(({ kind, body }) => kind === "start" && body.visit_id === this.visit)
    const running = storage.get("Visit", recordIds.CURRENT_VISIT_ID)?.visit_id
    if (start?.word === "safe" && running !== this.visit) this.mistakes.push("The running visit is gone")
    this.doing.clear()
    if (!storage.get("User", recordIds.USER_SCHEMA_ID)?.access_token) {
      world.changeTokens({ refuseRenewals: false })
      this.signIn()
    }
    // A new version can have another address for the back office.
    if (this.chance.is(0.2)) this.line.office = `http://office-${clock.now}`
    this.run = this.open()
    await sweepFiles()
  }
}
