import { createServer, type IncomingHttpHeaders, type IncomingMessage, type ServerResponse } from "node:http"
import type { AddressInfo } from "node:net"
import { setTimeout as wait } from "node:timers/promises"
import { type Call, HERE, Reply, type Route, refuse } from "./call"
import { serveDeviceSync } from "./device-sync"
import { record, text } from "./json"
import { routes } from "./routes"
import type { Size } from "./table"
import { isGood, readTicket } from "./tokens"
import { type Received, World } from "./world"

/** How many clients and products each company has. */
const usual: Size = { clients: 200, products: 28 }

export type Options = Partial<Size> & {
  /** A free one when 0. */
  port?: number
  host?: string
}

/**
 * The stand-in back office: a believable trading company for development, demonstrations and tests. It keeps
 * everything in memory, one world for each company namespace. `docs/back-office.md` tells how to use it.
 */
export async function startBackOffice({ port = 0, host = "127.0.0.1", ...size }: Options = {}) {
  const world = worldsOf(size)
  const server = createServer((request, response) => {
    serve(request, response, world).catch((error: unknown) => {
      console.error(error)
      send(response, new Reply(500, { message: text(error) }), "")
    })
  })
  // A phone can be busy with one answer for a while before it sends its next request on the same connection.
  server.keepAliveTimeout = 60_000
  await new Promise<void>((started, failed) => {
    server.once("error", failed)
    server.listen(port, host, started)
  })
  const endDeviceSync = serveDeviceSync(server, world)

  // The address is a text only where a server doesn't listen on a port.
  const { port: taken } = server.address() as AddressInfo
  return {
    url: `http://${host === "0.0.0.0" ? "127.0.0.1" : host}:${taken}`,
    /** The company of a namespace, where a test reads records and received calls, and sets faults. */
    world,
    close: () =>
      new Promise<void>((closed) => {
        endDeviceSync()
        server.close(() => closed())
        server.closeAllConnections()
      }),
  }
}

const worldsOf = (size: Partial<Size>) => {
  const worlds = new Map<string, World>()
  return (namespace: string) => {
    const known = worlds.get(namespace) ?? new World(namespace, { ...usual, ...size })
    worlds.set(namespace, known)
    return known
  }
}

/** The same back office without a port, for tests that send millions of requests by its own `fetch`. */
export function backOfficeInProcess(size: Partial<Size> = {}) {
  const world = worldsOf(size)
  return {
    world,
    async fetch(address: string, { method = "GET", headers = {}, body = "" }: LocalRequest = {}) {
      const url = new URL(address)
      const named = Object.entries(headers).map(([name, value]) => [name.toLowerCase(), value])
      const reply = await answerTo(
        { method, url, headers: Object.fromEntries(named), bytes: Buffer.from(body) },
        world,
      )
      if (!reply) throw new TypeError("The connection broke")
      const { content, headers: sent } = written(reply, url.origin)
      return {
        ok: reply.status < 300,
        status: reply.status,
        statusText: "",
        headers: new Map(Object.entries(sent)),
        text: async () => String(content ?? ""),
      }
    },
  }
}
type LocalRequest = { method?: string; headers?: Record<string, string>; body?: string | Uint8Array }

async function serve(request: IncomingMessage, response: ServerResponse, world: (name: string) => World) {
  const method = text(request.method)
  const url = new URL(text(request.url), originFor(request))
  allowBrowser(request, response)
  if (method === "OPTIONS") return send(response, new Reply(204), url.origin)

  const reply = await answerTo(
    { method, url, headers: readHeaders(request), bytes: await read(request) },
    world,
  )
  if (reply) send(response, reply, url.origin)
  else response.destroy()
}

/** The address by which the phone has reached this server, also through a proxy with TLS. */
function originFor({ headers }: IncomingMessage) {
  const { "x-forwarded-proto": protocol = "http", "x-forwarded-host": host = headers.host } = headers
  return `${protocol}://${host}`
}

type Incoming = { method: string; url: URL; headers: IncomingHttpHeaders; bytes: Buffer }

/** Answers `undefined` where the connection is to be closed without an answer. */
async function answerTo({ method, url, headers, bytes }: Incoming, world: (name: string) => World) {
  const found = findRoute(method, url)
  const ticket = readTicket(headers.authorization)
  const namespace = text(found?.params.namespace ?? ticket?.namespace ?? headers["x-name-space"])
  const call: Call = {
    world: world(namespace),
    account: text(ticket?.account),
    ticket,
    method,
    url,
    params: found?.params ?? {},
    // A key that comes several times ("populatedKeys[]") keeps all its values.
    query: Object.fromEntries(
      [...url.searchParams.keys()].map((key) => [key, url.searchParams.getAll(key).join(",")]),
    ),
    headers,
    body: record(parse(bytes)),
    bytes,
  }
  if (url.pathname.startsWith("/control/")) return answer(call, found?.route)

  // A browser silently repeats a request whose reused connection breaks: the repetition must be lost, too.
  const requestId = text(headers["x-ruuid"])
  if (call.world.lost.has(requestId)) return undefined
  const fault = call.world.takeFault(method, url.pathname)
  if (fault?.lose && requestId) call.world.lost.add(requestId)
  if (fault?.delayMs) await wait(fault.delayMs, undefined, { ref: false })
  if (fault?.lose === "request") return undefined
  const received = note(call)
  const reply = fault?.status
    ? new Reply(fault.status, { message: fault.message, data: fault.data })
    : answer(call, found?.route)
  received.status = fault?.lose ? 0 : reply.status
  return fault?.lose ? undefined : reply
}

function answer(call: Call, route: Route | undefined): Reply {
  const { world, ticket, method, url, body } = call
  if (!route) return refuse(`Nothing answers ${method} ${url.pathname}: add a row in back-office/routes`, 404)
  const [name, work, { open, repeatable } = {}] = route
  if (!open && !(ticket && isGood(world, ticket, "access"))) return refuse("Please sign in again", 401)

  const write = body.sync_id && !repeatable ? `${name} ${body.sync_id}` : ""
  try {
    const result = world.answered.has(write) ? world.answered.get(write) : work(call)
    if (write) world.answered.set(write, result)
    return result instanceof Reply ? result : new Reply(200, result)
  } catch (reply) {
    if (reply instanceof Reply) return reply
    throw reply
  }
}

function note({ world, method, url, query, headers, body, bytes }: Call): Received {
  const path = url.pathname
  const isSame = (other: Received) =>
    other.method === method && other.path === path && record(other.body).sync_id === body.sync_id
  const sent = bytes.length && !Object.keys(body).length ? `${bytes.length} bytes` : body
  const known = body.sync_id ? world.received.find(isSame) : undefined
  if (known) {
    known.times++
    known.latest = sent
    return known
  }
  const once = { body: sent, latest: sent, time: Date.now(), times: 1, status: 0 }
  const received = { method, path, query, headers, ...once }
  world.received.push(received)
  return received
}

const compiled = routes.map((route) => {
  const [method = "", address = ""] = route[0].split(" ")
  const { pathname, searchParams } = new URL(address, "http://stand-in")
  return { route, method, parts: pathname.split("/"), query: [...searchParams] }
})

function findRoute(method: string, url: URL) {
  const parts = url.pathname.split("/").map(decodeURIComponent)
  const found = compiled.find(
    (row) =>
      row.method === method &&
      row.parts.length === parts.length &&
      row.parts.every((part, index) => part.startsWith(":") || part === parts[index]) &&
      row.query.every(([key, value]) => url.searchParams.get(key) === value),
  )
  if (!found) return undefined
  const named = found.parts.map((part, index) => [part, parts[index]] as const)
  const params = named.filter(([part]) => part.startsWith(":")).map(([part, value]) => [part.slice(1), value])
  return { route: found.route, params: Object.fromEntries(params) as Record<string, string> }
}

/** Phones write names in headers in UTF-8, but Node reads headers as Latin-1. */
const readHeaders = ({ headers }: IncomingMessage) =>
  Object.fromEntries(
    Object.entries(headers).map(([name, value]) => [name, Buffer.from(text(value), "latin1").toString()]),
  )

/** The application in a browser comes from another address and sends many headers of its own. */
function allowBrowser({ headers }: IncomingMessage, response: ServerResponse) {
  response.setHeader("Access-Control-Allow-Origin", "*")
  response.setHeader("Access-Control-Allow-Methods", "GET, POST, PUT, PATCH, DELETE")
  response.setHeader("Access-Control-Allow-Headers", headers["access-control-request-headers"] ?? "*")
  // The phone reads from this header how far its own clock is off.
  response.setHeader("Access-Control-Expose-Headers", "Date")
  response.setHeader("Access-Control-Max-Age", "7200")
}

async function read(request: IncomingMessage) {
  const pieces: Buffer[] = []
  for await (const piece of request) pieces.push(piece)
  return Buffer.concat(pieces)
}

function parse(bytes: Buffer): unknown {
  try {
    return JSON.parse(bytes.toString())
  } catch {
    return undefined
  }
}

function send(response: ServerResponse, reply: Reply, origin: string) {
  const { content, headers } = written(reply, origin)
  response.writeHead(reply.status, headers).end(content)
}

function written({ body, headers: own }: Reply, origin: string) {
  // From a browser's cache, a paid invoice would still show as unpaid.
  const headers = { "Cache-Control": "no-store", ...own }
  if (body instanceof Buffer || body === undefined) return { content: body, headers }
  const type = typeof body === "string" ? "text/html; charset=utf-8" : "application/json"
  const content = typeof body === "string" ? body : JSON.stringify(body)
  return { content: content.replaceAll(HERE, origin), headers: { "Content-Type": type, ...headers } }
}
