import { issue } from "../../../../back-office/tokens"
import type { ValuesOf } from "../../../database/engine/types"
import { recordIds } from "../../../database/record-ids"
import { database } from "../../../database/records"
import { signedInPhone } from "../../../services/api/testing"
import { generateUUID } from "../../../utils/ids"
import { chanceFrom } from "./chance"
import { Clock } from "./clock"
import { activities, deeds, type Write } from "./deeds"
import { isKept, mistakesIn } from "./judge"
import { Line, office, world } from "./line"
import { Run, storage } from "./phone"

const firstDay = Date.UTC(2025, 5, 2, 8)
const clock = new Clock(firstDay)
let account: ValuesOf<"User"> = {}

/** Once for all histories: they share a clock and a sign-in. */
export async function prepare() {
  clock.install()
  Object.assign(globalThis, { orvantaSettings: { backOffice: "http://office" }, fetch: office.fetch })
  await signedInPhone("proof")
  account = { ...database().get("User", recordIds.USER_SCHEMA_ID) }
}

/** A day of a representative, with everything that can go wrong: the network, the back office, the phone. */
export class Day {
  private readonly chance: ReturnType<typeof chanceFrom>
  private readonly line: Line
  private run: Run
  private readonly writes: Write[] = []
  private visit: string | undefined
  /** How many writes there were when the application ended the last time. */
  private known = 0

  constructor(seed: number) {
    world.reset()
    storage.clear()
    // A date of its own, so that the same history can be lived through again alone, and no token comes a second time:
    // the transport remembers which one took the place of which.
    clock.now = firstDay + seed * 86_400_000
    storage.save("User", { ...account, ...issue(world, "user", account.user_id ?? "") })
    storage.save("Preferences", { _id: recordIds.PREFERENCES_ID, userRole: "user" })
    this.chance = chanceFrom(seed)
    this.line = new Line(clock, this.chance, this.chance.oneOf([0, 0.1, 0.3, 0.6]))
    this.run = this.open()
  }

  /** Answers what isn't as it should be in the evening, when all is well again. */
  async live() {
    const { chance, line } = this
    for (let events = 3 + chance.upTo(20); events > 0; events--) {
      this.something()
      await clock.run(chance.oneOf([0, 50, 5000, 60_000]))
      if (this.run.isOver) await this.openAgain()
    }
    line.mend()
    if (this.run.isOver) await this.openAgain()
    this.run.isImmortal = true
    for (const isReachable of [false, true]) {
      void this.run.stores.networkInfoStore.changeReachability(isReachable)
      await clock.run()
    }
    // What is done now goes out by itself, also what comes while something else is being sent.
    for (let left = 3; left > 0; left--) {
      this.work(chance.oneOf(activities))
      await clock.run(chance.upTo(3000))
    }
    await clock.run()
    const shown = this.run.stores.unsyncedRequestsStore.unsyncedRequests.map(({ sync_id }) => sync_id)
    return [...line.mistakes, ...(await mistakesIn(this.writes, line, shown))]
  }

  private something() {
    const { chance, line, visit } = this
    if (chance.is(0.1)) world.changeTokens({ expire: true })
    else if (chance.is(0.2)) {
      line.isUp = !line.isUp
      void this.run.stores.networkInfoStore.changeReachability(line.isUp)
    } else if (chance.is(visit ? 0.2 : 0.7)) this.work(visit ? "end" : "start")
    else this.work(chance.oneOf(activities))
  }

  private work(kind: Write["kind"]) {
    const { run, chance } = this
    if (kind === "start") this.visit = generateUUID()
    const visit_id = deeds[kind].changes ? undefined : this.visit
    const body = { sync_id: generateUUID(), visit_id, time: ++clock.now }
    // The phone's clock was ahead for a moment: later work seems to be older.
    if ((kind === "start" || kind === "order") && chance.is(0.1)) body.time += 3_600_000
    if (kind === "end") this.visit = undefined
    if (chance.is(0.03)) this.line.refused.add(body.sync_id)

    const write: Write = { kind, body, isSafe: false }
    this.writes.push(write)
    // Some calls fail for who made them although the queue has the write. Either way it is safe by then.
    const end = () => {
      write.isSafe ||= !run.isOver
    }
    deeds[kind].do(body, run.stores.synchronizationStore.environment.api).then(end, end)
  }

  private open() {
    const run = new Run(this.chance.is(0.5) ? this.chance.upTo(500) : Number.POSITIVE_INFINITY)
    this.line.connect(run)
    run.start(this.line.isUp)
    return run
  }

  private async openAgain() {
    await clock.settle()
    // What the application was in the middle of is either on the phone or at the back office, or never began.
    for (const write of this.writes.slice(this.known)) write.isSafe ||= isKept(write)
    this.known = this.writes.length
    this.run = this.open()
  }
}
