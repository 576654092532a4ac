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

/** Answers that don't come from the back office, such as the sign-in page of a public network. */
const foreign = {
  statuses: [200, 200, 200, 403, 404, 451, 502],
  texts: [
    "<!DOCTYPE html><title>Free Wi-Fi</title>",
    '<?xml version="1.0"?><html lang="en">Free Wi-Fi</html>',
    "Please sign in",
    '{"stored": tr',
  ],
}

/**
 * Why a write never arrives: the back office refuses it, a filter in the network blocks it, or no answer ever comes.
 */
export const hindrances = ["office", "filter", "silence"] as const
type Hindrance = (typeof hindrances)[number]

const textOf = (content: string) => Buffer.from(content, "base64").toString()

/** The network between the phone and the stand-in back office, at its worst. */
export class Line {
  isUp = true
  /** The address of the back office. Its former addresses don't answer. */
  office = "http://office"
  /** The back office takes no payments for now. */
  areBooksClosed = false
  /** Writes that never arrive, and why. All others pass. */
  readonly refused = new Map<string, Hindrance>()
  /** Contents of files that are never accepted. */
  readonly refusedFiles = new Set<string>()
  /** Writes that were refused at some time. */
  readonly wasRefused = new Set<string>()
  /** Writes that failed at some time. */
  readonly hasFailed = new Set<string>()
  /** Whether any file was refused at some time. Requests don't tell to which write a file belongs. */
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

  /** Ends all failures. */
  mend() {
    this.isUp = true
    this.areBooksClosed = false
    this.trouble = 0
    world.forgive()
    world.changeTokens({ refuseRenewals: false })
    files.forgive()
  }

  /** Connects a run of the application to this line. */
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
    // A client can be validated any number of times.
    const write: string = (!address.includes("validateOnly") && text && JSON.parse(text).sync_id) || ""
    if (write && this.underWay.has(write)) this.mistakes.push(`${write} was sent twice at the same time`)
    if (write && this.accepted.has(text)) this.mistakes.push(`${write} was sent again after its answer`)
    if (write) this.underWay.add(write)
    // An aborted request is no longer under way.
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
    // When the application ends, the change that it was sending breaks off. If it arrived after a newer change, nothing
    // would correct it.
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
    // The back office doesn't refuse a write that it has already stored.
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
    // The network can also deliver a request twice.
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
