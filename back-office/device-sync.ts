import type { Server } from "node:http"
import { type WebSocket, WebSocketServer } from "ws"
import { type Json, record, text } from "./json"
import type { Row } from "./table"
import { isGood, readTicket, type Ticket } from "./tokens"
import type { World } from "./world"

const commands = "crm.notificationsCenter"

/** The device-synced channel, a WebSocket at "/sync". `docs/device-sync.md` describes its messages. */
export function serveDeviceSync(server: Server, world: (namespace: string) => World) {
  const sockets = new WebSocketServer({ server, path: "/sync" })
  sockets.on("connection", (socket) => serve(socket, world))
  return () => {
    for (const socket of sockets.clients) socket.terminate()
    sockets.close()
  }
}

function serve(socket: WebSocket, world: (namespace: string) => World) {
  let ticket: Ticket | undefined
  let partition = ""
  let stopWatching = () => {}

  const table = () => {
    if (!ticket || !partition) throw new Error("Open a partition first")
    return world(ticket.namespace).tables.commands
  }
  const own = () => table().filter((row) => row.partition === partition)

  const requests: Record<string, (request: Json) => unknown> = {
    signIn({ token }) {
      const shown = readTicket(text(token))
      if (!shown || !isGood(world(shown.namespace), shown, "sync")) throw new Error("The token was refused")
      requests.close?.({})
      ticket = shown
    },
    open(request) {
      if (!ticket) throw new Error("Sign in first")
      if (request.partition !== ticket.account) throw new Error("This partition belongs to somebody else")
      partition = ticket.account
    },
    list(request) {
      onlyCommands(request)
      return own().map(asRecord)
    },
    watch(request) {
      onlyCommands(request)
      stopWatching()
      stopWatching = table().listen((row, isNew) => {
        if (row.partition !== partition) return
        const [inserted, modified] = isNew ? [[asRecord(row)], []] : [[], [asRecord(row)]]
        socket.send(JSON.stringify({ changed: commands, inserted, modified }))
      })
      return own().map(asRecord)
    },
    set(request) {
      onlyCommands(request)
      const row = own().find(({ _id }) => _id === request._id)
      if (!row) throw new Error("There is no such record")
      if (request.field !== "executed") throw new Error("Only the back office changes this field")
      table().put({ _id: row._id, executed: request.value === true })
    },
    ping() {},
    close() {
      stopWatching()
      partition = ""
    },
  }

  socket.on("close", () => stopWatching())
  socket.on("message", (data) => {
    const request = record(parse(String(data)))
    const { id } = request
    try {
      const work = Object.hasOwn(requests, text(request.do)) && requests[text(request.do)]
      if (!work) throw new Error("Unknown request")
      socket.send(JSON.stringify({ id, ok: true, records: work(request) }))
    } catch (error) {
      socket.send(JSON.stringify({ id, ok: false, error: text(record(error).message) }))
    }
  })
}

const onlyCommands = ({ collection }: Json) => {
  if (collection !== commands) throw new Error("There is no such collection")
}
const asRecord = ({ _id, command, executed }: Row) => ({ _id, command, executed })
const parse = (message: string): unknown => {
  try {
    return JSON.parse(message)
  } catch {
    return undefined
  }
}
