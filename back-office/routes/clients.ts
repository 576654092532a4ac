import { create, list, one, update } from "../answers"
import { type Call, Reply, type Route } from "../call"
import { idOf, items, type Json, record, text } from "../json"
import type { Table } from "../table"

const search = (row: Json, values: string[]) => {
  const words = `${row.name} ${row.local_name} ${row.client_code}`.toLowerCase()
  return words.includes(values.join(",").toLowerCase())
}

export const clientRoutes: Route[] = [
  ["POST /sales/client?validateOnly=true", validate, { repeatable: true }],
  ["GET /sales/client", list("clients", { where: { search, user: "assigned_to" }, shape: filled })],
  ["GET /sales/client/:id", one("clients", filled)],
  ["POST /sales/client", (call) => ({ client: idOf(create("clients", changes)(call)) })],
  ["PUT /sales/client/:id", update("clients", changes)],

  ["GET /sales/tag", list("tags")],
  ["GET /sales/speciality", list("specialities")],
  ["GET /sales/client-channel", list("channels", { where: { search } })],
  ["GET /sales/customfields", list("customFields")],
  ["GET /sales/availability-msl/:id", one("availabilityLists")],
  ["POST /sales/clicks", create("clicks")],
]

/** References become the records that they name, as a phone asks for them with `populatedKeys`. */
function filled(row: Json, { world }: Call): Json {
  const { channels, clients, reps, media } = world.tables
  const named = (table: Table, reference: unknown) => {
    const known = record(reference).name ? record(reference) : table.find(idOf(reference))
    return known && { _id: known._id, name: known.name, local_name: known.local_name }
  }
  const customFields = Object.entries(record(row.customFields)).map(([key, value]) => {
    const file = media.find(value)
    return [key, file ? { ...file, media_id: file._id } : value]
  })
  return {
    ...row,
    channel: named(channels, row.channel) ?? null,
    chain: named(clients, row.chain) ?? null,
    assigned_to: items(row.assigned_to).map((person) => named(reps, person) ?? person),
    customFields: Object.fromEntries(customFields),
  }
}

/** A change keeps the custom fields that it doesn't name. A new position gets the time of the change. */
function changes({ world, params, body }: Call): Json {
  const before = record(world.tables.clients.find(params.id))
  const isMoved = body.lat !== undefined && (body.lat !== before.lat || body.lng !== before.lng)
  return {
    customFields: { ...record(before.customFields), ...record(body.customFields) },
    ...(isMoved && { last_location_update: Date.now() }),
  }
}

/** Checks a client before it is saved, and answers the errors field by field. */
function validate({ body }: Call) {
  const isPhone = (value: unknown) => /^\+?[\d ()-]{7,20}$/.test(text(value))
  const code = text(body.client_code)
  const rules: [string, string, boolean, string][] = [
    ["Name", "name", !text(body.name).trim(), "A client needs a name"],
    ["Phone", "phone", Boolean(body.phone) && !isPhone(body.phone), "This is no phone number"],
    [
      "Cell phone",
      "cell_phone",
      Boolean(body.cell_phone) && !isPhone(body.cell_phone),
      "This is no phone number",
    ],
    [
      "E-mail",
      "email",
      Boolean(body.email) && !/^\S+@\S+\.\S+$/.test(text(body.email)),
      "This is no e-mail address",
    ],
    ["Client code", "client_code", code.includes(" "), "A code has no blanks"],
  ]
  const data = rules
    .filter(([, , isWrong]) => isWrong)
    .map(([key, key_marker, , message]) => ({ key, key_marker, message }))
  return data.length ? new Reply(400, { message: "Please correct the client", data }) : {}
}
