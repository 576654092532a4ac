import { backOfficeInProcess } from "../../../../back-office/server"
import type { Chance } from "./chance"
import type { Clock } from "./clock"
import { phoneFiles } from "./files"
import { type Run, restart } from "./phone"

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

/** What somebody else says in place of the back office. */
const foreign = {
  statuses: [200, 200, 200, 403, 404, 451, 502],
  texts: [
    "<!DOCTYPE html><title>Free Wi-Fi</title>",
    '<?xml version="1.0"?><html lang="en">Free Wi-Fi</html>',
    "Please sign in",
    '{"stored": tr',
  ],
}

/** The back office doesn't want a write, somebody on the way forbids it, or nobody ever answers. */
export const hindrances = ["office", "filter", "silence"] as const
type Hindrance = (typeof hindrances)[number]

const textOf = (content: string) => Buffer.from(content, "base64").toString()

/** The network between the phone and the stand-in back office, at its worst. */
export class Line {
  isUp = true
  /** Where the back office is. Nobody answers at an address that it had before. */
  office = "http://office"
  /** The back office takes no payments for now. */
  areBooksClosed = false
  /** Writes that never arrive, and what keeps them away. All others pass. */
  readonly refused = new Map<string, Hindrance>()
  /** Contents of files that nobody ever takes. */
  readonly refusedFiles = new Set<string>()
  /** Writes that it didn't want at some time. */
  readonly wasRefused = new Set<string>()
  /** Writes that anybody answered with a failure. */
  readonly hasFailed = new Set<string>()
  /** It didn't want a file at some time. Whose file, no request tells. */
  wasFileRefused = false
  /** What must never happen, whatever goes wrong. */
  readonly mistakes: string[] = []
  private readonly underWay = new Set<string>()
  private readonly accepted = new Set<string>()

  constructor(
    private readonly clock: Clock,
    private readonly chance: Chance,
    /** How often something goes wrong, from 0 to 1. */
    public trouble: number,
  ) {}

  /** All is well from now on. */
  mend() {
    this.isUp = true
    this.areBooksClosed = false
    this.trouble = 0
    world.forgive()
    world.changeTokens({ refuseRenewals: false })
    files.forgive()
  }

  /** From now on, this run of the application talks over this line. */
  connect(run: Run) {
    globalThis.orvantaSettings = { backOffice: this.office }
    this.underWay.clear()
    this.accepted.clear()
    phoneFiles.step = () => run.step()
    restart.app = () => run.stop()
    const fetch = (address: string, init: RequestInit) =>
      Promise.race([this.carry(run, address, init), run.ending])
    Object.assign(globalThis, { fetch })
  }

  private async carry(run: Run, address: string, init: RequestInit) {
    run.step()
    const { body, signal } = init
    const text = typeof body === "string" ? body : ""
    // Whether a client could be saved can be asked as often as one likes.
    const write: string = (!address.includes("validateOnly") && text && JSON.parse(text).sync_id) || ""
    if (write && this.underWay.has(write)) this.mistakes.push(`${write} was sent twice at the same time`)
    if (write && this.accepted.has(text)) this.mistakes.push(`${write} was sent again after its answer`)
    if (write) this.underWay.add(write)
    // Whoever gave up waits for no answer.
    signal?.addEventListener("abort", () => this.underWay.delete(write))
    try {
      const answer = await this.deliver(run, address, init, write)
      run.step()
      if (answer.status >= 400) this.hasFailed.add(write)
      if (answer.status >= 400 && answer.status < 500) {
        this.wasRefused.add(write)
        this.wasFileRefused ||= /media-storage|signed-upload/.test(address)
      }
      const isNoted = answer.isOwn && answer.ok && !signal?.aborted && !run.isFull
      if (write && isNoted) this.accepted.add(text)
      return answer
    } finally {
      if (!signal?.aborted) this.underWay.delete(write)
    }
  }

  private async deliver(
    run: Run,
    address: string,
    { method = "GET", headers, body }: RequestInit,
    write: string,
  ) {
    const { clock, chance } = this
    const send = async () => ({
      ...(await clock.rightly(() =>
        office.fetch(address, {
          method,
          headers: headers as Record<string, string>,
          body: body as string,
        }),
      )),
      isOwn: true,
    })
    await clock.wait(chance.upTo(2000))
    // What a phone was sending when its application ended breaks off. Nobody could put a change right that comes later
    // than the next one.
    if (run.isOver && method !== "POST") return broken()
    if (!this.isUp) return chance.is(0.3) ? silence() : broken()

    const hindrance = this.refused.get(write)
    if (hindrance === "silence") return silence()
    if (hindrance === "filter") return somebodyElse(403, "<p>Never</p>")

    const { origin, pathname } = new URL(address)
    if (origin !== this.office) return broken()
    const isFile = pathname.startsWith("/signed-upload/")
    const call = `${method} ${pathname}`
    const isTrouble = chance.is(this.trouble)
    // Nobody refuses what he has already taken.
    const isStored = [...world.answered.keys()].some((stored) => write && stored.endsWith(write))
    const isClosed = this.areBooksClosed && pathname.endsWith("/payments") && !isStored
    const isRefused = hindrance !== undefined || isClosed || this.refusedFiles.has(fileIn(pathname, body))
    if (isRefused) (isFile ? files : world).fail({ call, status: 400, message: "Never" })
    else if (isTrouble && chance.is(0.2)) {
      return somebodyElse(chance.oneOf(foreign.statuses), chance.oneOf(foreign.texts))
    } else if (isTrouble && chance.is(0.3)) {
      // The answer never comes. Some requests even arrive long after the phone gave up.
      if (method === "POST" && chance.is(0.5)) await clock.wait(150_000)
      await send()
      return silence()
    } else if (isTrouble) {
      const fault = chance.oneOf(isStored || pathname.endsWith("/authenticate") ? faults.slice(3) : faults)
      ;(isFile ? files : world).fail({ call, ...fault })
    }
    // Somewhere on the way, a request can also be doubled.
    if (isTrouble && !isRefused && chance.is(0.2)) await send()
    const answer = await send()
    await clock.wait(chance.upTo(2000))
    return answer
  }
}

/** The content of the file that a request brings, if it brings one. */
function fileIn(pathname: string, body: RequestInit["body"]) {
  if (pathname.startsWith("/signed-upload/")) return Buffer.from(body as Uint8Array).toString()
  if (!pathname.endsWith("/images/upload")) return ""
  return textOf(JSON.parse(body as string).image.replace(/^data:[^,]*,/, ""))
}

const somebodyElse = (status: number, text: string) => ({
  ok: status < 300,
  status,
  statusText: "",
  headers: new Map(),
  text: async () => text,
  isOwn: false,
})
const silence = () => new Promise<never>(() => {})
const broken = (): never => {
  throw new TypeError("The network is gone")
}
