import { list, one, rowOf } from "./answers"
import { type Call, type Route, refuse } from "./call"
import { type Json, number, text } from "./json"
import type { Fault, Tables } from "./world"

/**
 * Calls by which developers and tests read and change a company, and set faults: see `docs/back-office.md`.
 */
const calls: [call: string, answer: (call: Call) => unknown][] = [
  ["GET /control/:namespace/received", ({ world, query }) => world.calls(query.call)],
  ["POST /control/:namespace/faults", ({ world, body }) => world.fail(asFault(body))],
  ["DELETE /control/:namespace/faults", ({ world }) => world.forgive()],
  ["POST /control/:namespace/tokens", ({ world, body }) => world.changeTokens(body)],
  [
    "POST /control/:namespace/commands",
    ({ world, body }) => world.command(text(body.command), text(body.rep)),
  ],
  [
    "POST /control/:namespace/reset",
    ({ world, body }) =>
      world.reset({
        clients: number(body.clients) || undefined,
        products: number(body.products) || undefined,
      }),
  ],
  ["GET /control/:namespace/data/:table", (call) => list(named(call), { isExact: true })(call)],
  ["GET /control/:namespace/data/:table/:id", (call) => one(named(call))(call)],
  ["POST /control/:namespace/data/:table", (call) => call.world.tables[named(call)].put(call.body)],
  ["PUT /control/:namespace/data/:table/:id", change],
  [
    "DELETE /control/:namespace/data/:table/:id",
    (call) => call.world.tables[named(call)].remove(call.params.id),
  ],
]
export const control = calls.map(([call, answer]): Route => [call, answer, { open: true, repeatable: true }])

function change(call: Call) {
  return call.world.tables[named(call)].put({ ...call.body, _id: rowOf(call, named(call))._id })
}

function named({ world, params }: Call) {
  const name = text(params.table)
  if (!Object.hasOwn(world.tables, name)) throw refuse(`Tables: ${Object.keys(world.tables).join(", ")}`, 404)
  return name as keyof Tables
}

const asFault = ({ call, times, delayMs, status, message, data, lose }: Json): Fault => ({
  call: text(call),
  times: times === undefined ? 1 : number(times),
  delayMs: number(delayMs),
  status: number(status),
  message: text(message),
  data,
  lose: lose === "request" || lose === "answer" ? lose : undefined,
})
