import type { IncomingHttpHeaders } from "node:http"
import type { Json } from "./json"
import type { Ticket } from "./tokens"
import type { World } from "./world"

/** One call to the back office, as its row in `routes/` gets it. */
export type Call = {
  world: World
  /** The id of the representative or admin who calls. */
  account: string
  ticket?: Ticket
  method: string
  /**
   * Begins with the address by which the phone reached the stand-in, also for the addresses built from it.
   */
  url: URL
  /** The values of ":id" and the other parameters of the path. */
  params: Record<string, string>
  query: Record<string, string>
  headers: IncomingHttpHeaders
  body: Json
  bytes: Buffer
}

/** An answer that isn't simply 200 with JSON. May also be thrown. */
export class Reply {
  constructor(
    readonly status: number,
    readonly body?: unknown,
    readonly headers: Record<string, string> = {},
  ) {}
}

export const refuse = (message: string, status = 400) => new Reply(status, { message })

/** Anything that JSON can hold is sent with status 200. */
export type Answer = (call: Call) => unknown

/**
 * One call that the back office answers: "GET /sales/client/:id?latest=true". The first row that fits is taken, so
 * a row that asks for a query or a fixed word stands before the general one.
 */
export type Route = readonly [call: string, answer: Answer, options?: RouteOptions]
export type RouteOptions = {
  /** Answers without a token. */
  open?: boolean
  /** Runs again for a `sync_id` that was answered before, instead of repeating the first answer. */
  repeatable?: boolean
}

/** A placeholder in answers for the stand-in's own address, since each phone may reach it by another one. */
export const HERE = "{stand-in}"
