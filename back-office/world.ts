import { type Json, text } from "./json"
import { type Seeds, seeds } from "./seed"
import { type Size, Table } from "./table"

export type Tables = { readonly [Name in keyof Seeds]: Table }

/** A call as it came in. A write that was sent again under its `sync_id` counts in `times`. */
export type Received = {
  method: string
  /** The path behind the address of the stand-in: "/sales/visit". */
  path: string
  query: Json
  headers: Json
  body: unknown
  /** The body as it came the last time. */
  latest: unknown
  time: number
  times: number
  /** What was answered last; 0 when the answer was lost. */
  status: number
}

/** Something that goes wrong on purpose, for the calls that match `call`. */
export type Fault = {
  /** "POST /sales/visit"; "*" stands for anything, also for the method. */
  call: string
  /** How many calls it hits: 1 when left out, all when 0. */
  times?: number
  delayMs?: number
  /** Refuse with this status, `message` and `data`. */
  status?: number
  message?: string
  data?: unknown
  /** Close the connection: before anything is read ("request"), or after the work was done ("answer"). */
  lose?: "request" | "answer"
}

export type TokenChange = {
  /** The phone must renew its token. */
  expire?: unknown
  /** The phone must sign in again. */
  revoke?: unknown
  refuseRenewals?: unknown
  /** How long new tokens are good. */
  lifetimeMs?: unknown
}
const freshTokens = { lifetimeMs: 24 * 60 * 60_000, expiredAt: 0, revokedAt: 0, refuseRenewals: false }

/**
 * The data of one company namespace. Each starts with the same records, so several developers or tests can
 * share one server, each with a namespace of its own.
 */
export class World {
  // Each name of `seeds` gets its table, which the type of fromEntries can't say.
  readonly tables = Object.fromEntries(
    Object.entries(seeds).map(([name, seed]) => [name, new Table(name, seed)]),
  ) as unknown as Tables
  received: Received[] = []
  faults: Fault[] = []
  tokens = { ...freshTokens }
  /** What was answered to each write, by its `sync_id`: a write sent again counts once. */
  answered = new Map<string, unknown>()
  /** The requests ("x-ruuid") whose connection was closed on purpose. */
  lost = new Set<string>()

  constructor(
    readonly namespace: string,
    public size: Size,
  ) {
    this.reset()
  }

  /** Back to the first day. Tokens stay good. */
  reset({ clients = this.size.clients, products = this.size.products }: Partial<Size> = {}) {
    this.size = { clients, products }
    for (const table of Object.values(this.tables)) table.reset(this.size)
    this.received = []
    this.faults = []
    this.tokens = { ...freshTokens }
    this.answered.clear()
    this.lost.clear()
  }

  /** The calls received so far that match, such as "POST /sales/visit" or "PUT *". Without a pattern, all writes. */
  calls(pattern = "") {
    return this.received.filter(({ method, path }) =>
      pattern ? matches(pattern, method, path) : method !== "GET",
    )
  }

  /** Makes the next matching calls go wrong. */
  fail(fault: Fault) {
    this.faults.push({ times: 1, ...fault })
  }

  /** Removes all faults. */
  forgive() {
    this.faults = []
  }

  /**
   * Makes all issued tokens invalid, until they are renewed (`expire`) or until the next sign-in (`revoke`),
   * or changes how the next ones are issued.
   */
  changeTokens({ expire, revoke, refuseRenewals, lifetimeMs }: TokenChange) {
    if (expire) this.tokens.expiredAt = Date.now()
    if (revoke) this.tokens.revokedAt = Date.now()
    if (refuseRenewals !== undefined) this.tokens.refuseRenewals = refuseRenewals === true
    if (lifetimeMs !== undefined) this.tokens.lifetimeMs = Number(lifetimeMs)
  }

  /** The fault for this call, if there is one. It then applies once less. */
  takeFault(method: string, path: string) {
    const fault = this.faults.find(({ call }) => matches(call, method, path))
    if (fault?.times === 1) this.faults = this.faults.filter((other) => other !== fault)
    else if (fault?.times) fault.times--
    return fault
  }

  /** Tells the phones of a representative, or of all, that something changed: "update-clients" ... */
  command(command: string, representative = "") {
    const reps = this.tables.reps.filter(({ _id }) => !representative || _id === representative)
    return reps.map(({ _id }) => this.tables.commands.put({ partition: _id, command, executed: false }))
  }
}

const matches = (pattern: string, method: string, path: string) => {
  const literal = text(pattern).replace(/[.+?^${}()|[\]\\]/g, "\\$&")
  return new RegExp(`^${literal.replaceAll("*", ".*")}$`).test(`${method} ${path}`)
}
