import { backOfficeInProcess } from "../../../../back-office/server"
import type { Chance } from "./chance"
import type { Clock } from "./clock"
import type { Write } from "./deeds"
import type { Run } from "./phone"

export const office = backOfficeInProcess({ clients: 5 })
export const world = office.world("proof")
/** Files are sent without a sign-in, so they belong to no company. */
const files = office.world("")

const faults = [
  { status: 400 },
  { status: 401 },
  { status: 403 },
  { status: 500 },
  { lose: "answer" },
  { lose: "request" },
] as const

/** The network between the phone and the stand-in back office, at its worst. */
export class Line {
  isUp = true
  /** Writes that the back office never takes. */
  readonly refused = new Set<string>()
  readonly filesBefore = world.tables.media.size
  /** How many files were refused at the address that was given for them. */
  refusedFiles = 0
  /** What must never happen, whatever goes wrong. */
  readonly mistakes: string[] = []
  /** Every write that was tried, or a file of it, in the order of the first attempts. */
  private readonly tried = new Set<string>()
  private readonly underWay = new Set<string>()
  private readonly accepted = new Set<string>()

  constructor(
    private readonly clock: Clock,
    private readonly chance: Chance,
    /** How often something goes wrong, from 0 to 1. */
    public trouble: number,
  ) {}

  /** Whether one write was first tried after another, or never. */
  isLater(one: Write, other: Write) {
    const [place, otherPlace] = [one, other].map(({ body }) => [...this.tried].indexOf(body.sync_id))
    return place! < 0 || place! > otherPlace!
  }

  /** All is well from now on. */
  mend() {
    this.isUp = true
    this.trouble = 0
    world.forgive()
    files.forgive()
  }

  /** From now on, this run of the application talks over this line. */
  connect(run: Run) {
    this.underWay.clear()
    this.accepted.clear()
    const fetch = (address: string, init: RequestInit) =>
      Promise.race([this.carry(run, address, init), run.ending])
    Object.assign(globalThis, { fetch })
  }

  private async carry(run: Run, address: string, init: RequestInit) {
    run.step()
    const { body, signal } = init
    const text = typeof body === "string" ? body : ""
    const id: string = text && (JSON.parse(text).sync_id ?? "")
    this.tried.add(id.replace("file-", ""))
    // A file is registered again for each attempt to send it, under the same id.
    const write = address.includes("/media-storage?") ? "" : id
    if (write && this.underWay.has(write)) this.mistakes.push(`${write} was sent twice at the same time`)
    if (write && this.accepted.has(text)) this.mistakes.push(`${write} was sent again after its answer`)
    if (write) this.underWay.add(write)
    // Whoever gave up waits for no answer.
    signal?.addEventListener("abort", () => this.underWay.delete(write))
    try {
      const answer = await this.deliver(address, init, write)
      run.step()
      if (write && answer.ok && !signal?.aborted) this.accepted.add(text)
      return answer
    } finally {
      if (!signal?.aborted) this.underWay.delete(write)
    }
  }

  private async deliver(address: string, { method = "GET", headers, body }: RequestInit, write: string) {
    const { clock, chance } = this
    const send = () =>
      office.fetch(address, { method, headers: headers as Record<string, string>, body: body as string })
    await clock.wait(chance.upTo(2000))
    if (!this.isUp) return chance.is(0.3) ? silence() : broken()

    const { pathname } = new URL(address)
    const isTrouble = chance.is(this.trouble)
    if (this.refused.has(write)) world.fail({ call: `${method} ${pathname}`, status: 400, message: "Never" })
    else if (isTrouble && chance.is(0.3)) {
      // The answer never comes. Some requests even arrive long after the phone gave up.
      if (method === "POST" && chance.is(0.5)) await clock.wait(150_000)
      await send()
      return silence()
    } else if (isTrouble) {
      const fault = chance.oneOf(pathname.endsWith("/authenticate") ? faults.slice(3) : faults)
      const isFile = pathname.startsWith("/signed-upload/")
      if (isFile && "status" in fault && fault.status < 500) this.refusedFiles++
      ;(isFile ? files : world).fail({ call: `${method} ${pathname}`, ...fault })
    }
    // Somewhere on the way, a request can also be doubled.
    if (isTrouble && !this.refused.has(write) && chance.is(0.2)) await send()
    const answer = await send()
    await clock.wait(chance.upTo(2000))
    return answer
  }
}

const silence = () => new Promise<never>(() => {})
const broken = (): never => {
  throw new TypeError("The network is gone")
}
