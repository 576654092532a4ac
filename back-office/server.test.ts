/*
 * Drives a running back office over HTTP and a WebSocket as a phone would, and checks what comes
 * back. One server runs for the whole file, and `phone` signs in under a namespace with a `World`
 * of its own, so rows, faults and tokens changed in one namespace don't show in another. Calls
 * under `/control/` set up faults, commands, renamed rows or token lifetimes, while `office.world`
 * shows a test the records directly. The server remembers answers by route and `sync_id`, so a new
 * write to the same route needs a new `sync_id`.
 */
import { once } from "node:events"
import { WebSocket } from "ws"
import type { FieldSpec, SchemaName } from "../app/database/engine/types"
import { schemas } from "../app/database/schemas"
import { type Json, record, records, text } from "./json"
import { routes } from "./routes"
import { dayOf, moment } from "./seed/random"
import { startBackOffice } from "./server"
import { objectId } from "./table"

let office: Awaited<ReturnType<typeof startBackOffice>>
// 250 clients make pages of 100, 100 and 50 in the paging test, and stay below the `per_page=1000`
// with which the row checks read a whole list.
beforeAll(async () => {
  office = await startBackOffice({ clients: 250 })
})
afterAll(() => office.close())

/** A phone that signs in to a company of its own. */
async function phone(namespace: string) {
  // A path that starts with `http` is used as it stands, since page links and file addresses come
  // back complete. An answer without a body has no content type, so `JSON.parse` isn't run on an
  // empty text.
  const send = async (method: string, path: string, body?: unknown, headers: Record<string, string> = {}) => {
    const address = path.startsWith("http") ? path : office.url + path
    const response = await fetch(address, { method, headers, body: body ? JSON.stringify(body) : undefined })
    const content = await response.text()
    const isJson = response.headers.get("content-type") === "application/json"
    return { status: response.status, body: record(isJson ? JSON.parse(content) : content) }
  }
  const account = { "x-name-space": namespace, "user-username": "rep", "user-password": "orvanta" }
  const { body: login } = await send("GET", "/sales/authenticate", undefined, account)
  const authorization = String(login.access_token)
  return {
    login,
    send,
    // Holds on to the token of this sign-in even after it has expired. A renewed token has to go
    // through `send` with its own header.
    call: (method: string, path: string, body?: unknown) => send(method, path, body, { authorization }),
  }
}

test("a list is read to its end by the addresses it gives", async () => {
  const { call } = await phone("pages")
  const found: Json[] = []
  let next: unknown = "/sales/client?from_updatedAt=0&disabled=false&per_page=100"
  while (next) {
    const { body } = await call("GET", String(next))
    found.push(...records(body.data))
    next = body.next_page_url
  }
  // Counting distinct ids keeps a row that came twice from standing in for one that was left out.
  expect(new Set(found.map(({ _id }) => _id)).size).toBe(250)
})

test("behind a proxy with TLS a page is named as the phone reaches it, and no answer is kept on the way", async () => {
  const { login } = await phone("proxied")
  // Fetched directly because `send` drops the response headers. The server builds its origin from
  // the two forwarded headers and puts it in place of `HERE` in the body, so the link names the
  // proxy and not the local port.
  const response = await fetch(`${office.url}/sales/client`, {
    headers: {
      authorization: text(login.access_token),
      "x-forwarded-proto": "https",
      "x-forwarded-host": "office.example",
    },
  })
  expect(response.headers.get("cache-control")).toBe("no-store")
  expect(await response.json()).toMatchObject({
    next_page_url: "https://office.example/sales/client?page=2",
  })
})

test("a company sees only its own changes, and a later pull only what changed", async () => {
  const [{ call, send }, other] = await Promise.all([phone("here"), phone("there")])
  // Taken before the rename, so the row's new `updatedAt` can't be earlier than the mark.
  const mark = Date.now()
  const [client] = records((await call("GET", "/sales/client")).body.data)
  await send("PUT", `/control/here/data/clients/${client?._id}`, { name: "Renamed" })
  const changed = `/sales/client?from_updatedAt=${mark}&exact_time=true`
  // `toMatchObject` also compares the length of an array, so a second, unchanged client in the
  // answer would fail here.
  expect(records((await call("GET", changed)).body.data)).toMatchObject([
    { _id: client?._id, name: "Renamed" },
  ])
  // Both companies have a client with this same `_id`, because `objectId` depends on table and
  // index alone. A change that leaked across namespaces would therefore show up here.
  expect((await other.call("GET", changed)).body.total_result).toBe(0)
})

/** The fields that the phone's schema asks for and a row lacks, also in the records that it holds. */
const lacking = (row: Json, name: string): string[] =>
  Object.entries<FieldSpec>(schemas[name as SchemaName].fields).flatMap(([field, spec]) => {
    const type = text(record(spec).type ?? spec)
    const held = type.replace("[]", "")
    // A type that names another schema, alone or as a list, is followed into the records held
    // there. One without an `_id` is passed over, and so is an absent one. The rows come from
    // JSON, which can't hold cycles, so the recursion ends.
    if (held in schemas)
      return records([row[field]].flat()).flatMap((one) => (one._id ? lacking(one, held) : []))
    const isRight =
      typeof row[field] === { string: "string", int: "number", double: "number", bool: "boolean" }[type]
    // Reports a field only if its spec is a plain string naming one of the four basic types.
    // Optional forms such as `string?`, object specs and other types pass even when the value is
    // missing. A `string` field `name` absent from a Tag row would give "Tag.name".
    return isRight || typeof spec !== "string" || !/^(string|int|double|bool)$/.test(type)
      ? []
      : [`${name}.${field}`]
  })
test.each<[string, SchemaName]>([
  ["client", "Client"],
  ["tag", "Tag"],
  ["speciality", "Speciality"],
  ["feedback-options", "VisitFeedback"],
  ["reminders", "Reminder"],
  ["product", "Product"],
  ["msl-products", "MslSale"],
  ["measureunits", "SalesMeasureUnit"],
  ["tax", "SalesTax"],
  ["inventory", "SalesInventory"],
  ["warehouse", "WareHouse"],
  ["pricelists", "PriceList"],
  ["pricelistsitems", "PricesListItem"],
  ["return-reason", "ReturnReason"],
  ["sales-custom-invoice-prints", "CustomInvoice"],
  ["item-status-type", "ItemStatusType"],
  ["form", "Form"],
  ["storecheck-template", "RetailExecution"],
  ["asset", "Asset"],
  ["asset-type", "AssetType"],
  ["asset-unit", "AssetUnit"],
  ["client-location", "ClientLocation"],
  ["client-contact", "ClientContact"],
  ["workorder", "WorkOrder"],
  ["workorder-category", "WorkOrderCategory"],
  ["workorder-request", "WorkRequest"],
  ["comments-thread", "CommentThread"],
  ["customfields", "CustomField"],
])("every row of %s can be stored as %s", async (path, name) => {
  const { call } = await phone("rows")
  const rows = records((await call("GET", `/sales/${path}?per_page=1000`)).body.data)
  // An empty list would pass the next check without testing anything.
  expect(rows.length).toBeGreaterThan(0)
  // The row's own `client_id` wins over the `_id` put in for it, because `row` is spread last. The
  // set reduces the same gap in many rows to one entry in the failure message.
  expect([...new Set(rows.flatMap((row) => lacking({ client_id: row._id, ...row }, name)))]).toEqual([])
})

test("no call fails, whatever it lacks", async () => {
  const { call } = await phone("all")
  const failed: string[] = []
  // Control calls are left out because they can set faults or expire tokens, which would spoil the
  // calls after them.
  for (const [name] of routes.filter(([name]) => !name.includes("/control/"))) {
    const [method = "", path = ""] = name.split(" ")
    const address = path
      .replace(":id", objectId("clients", 0))
      .replace(":type", "notes")
      .replace(":name", "a.png")
    const { status } = await call(method, address, method === "GET" ? undefined : {})
    // Other 4xx answers are fine for an empty body or a made-up name. A 401 counts as a failure
    // because `answer` gives it before the route's work has run, so the route would go untested.
    if (status >= 500 || status === 401) failed.push(`${name} ${status}`)
  }
  expect(failed).toEqual([])
})

test("a write whose answer was lost counts once when it is sent again", async () => {
  const { call, send } = await phone("lost")
  const note = { sync_id: "note-1", content: "Call back", visit_id: "v" }
  // With `lose: "answer"` the server does the work and then breaks the connection, so the first
  // `fetch` rejects although the note is stored. With `lose: "request"` it would stop before the
  // work.
  await send("POST", "/control/lost/faults", { call: "POST /sales/activity-*", lose: "answer" })
  await expect(call("POST", "/sales/activity-note", note)).rejects.toThrow()
  expect((await call("POST", "/sales/activity-note", note)).status).toBe(200)

  const world = office.world("lost")
  expect(world.tables.activities.filter(({ sync_id }) => sync_id === "note-1")).toHaveLength(1)
  // The repetition matches the first call by method, path and `sync_id`, so it raises `times`
  // instead of adding an entry. Status goes from 0 for the lost answer to 200. The control call
  // isn't listed, as it is answered before calls are noted.
  expect(world.calls("POST *")).toMatchObject([{ body: note, times: 2, status: 200 }])
})

test("a refusal carries its message, and the next call goes through", async () => {
  const { call, send } = await phone("refused")
  const data = [{ message: "No visits on Fridays" }]
  await send("POST", "/control/refused/faults", { call: "POST /sales/visit", status: 400, data })
  const start = { sync_id: "s", visit_id: "v" }
  expect(await call("POST", "/sales/visit", start)).toMatchObject({ status: 400, body: { data } })
  // The fault's reply took the place of the route's work and wasn't remembered, so the same
  // `sync_id` now gets a real answer.
  expect((await call("POST", "/sales/visit", start)).status).toBe(200)
})

test("a client is checked before it is saved, and then shows with the names of what it refers to", async () => {
  const { call, login } = await phone("clients")
  const [channel] = records((await call("GET", "/sales/client-channel")).body.data)
  const client = {
    sync_id: "c",
    name: "Corner",
    phone: "12",
    channel: channel?._id,
    assigned_to: [login.rep],
  }
  // Both checks and the save share one `sync_id`. The test thus also shows that the answer to a
  // check isn't handed out again for the corrected client or for the save.
  const refused = await call("POST", "/sales/client?validateOnly=true", client)
  expect(refused).toMatchObject({ status: 400, body: { data: [{ key: "Phone", key_marker: "phone" }] } })

  const right = { ...client, phone: "06 000 1234" }
  expect((await call("POST", "/sales/client?validateOnly=true", right)).status).toBe(200)
  const { body } = await call("POST", "/sales/client", right)
  // The channel and the rep were sent as bare ids and come back as records with names.
  expect((await call("GET", `/sales/client/${body.client}`)).body).toMatchObject({
    name: "Corner",
    channel: { name: channel?.name },
    assigned_to: [{ _id: login.rep, name: "Layla Haddad" }],
  })
})

test("a file that was registered is sent, read and shown where a record names it", async () => {
  const { call, send } = await phone("files")
  const { body: file } = await call("POST", "/sales/media-storage?file_name=a.png&mime_type=image/png", {
    sync_id: "m",
  })
  // `send` runs the body through `JSON.stringify`, so the stored file holds the quotation marks
  // too, which is why they are expected below. No token goes with it: the address from the
  // registration is enough.
  await send("PUT", String(file.signedUrl), "bytes", { "Content-Type": "image/png" })
  const response = await fetch(String(file.publicUrl))
  expect([response.headers.get("content-type"), await response.text()]).toEqual(["image/png", '"bytes"'])

  const note = { sync_id: "p", visit_id: "v", media: [file._id] }
  await call("POST", "/sales/visit", { sync_id: "v", visit_id: "v", time: Date.now() })
  await call("POST", "/sales/activity-photo", note)
  const [visit] = records((await call("GET", "/sales/visit")).body.data)
  expect(visit?.photos).toMatchObject([{ media: [{ publicUrl: file.publicUrl }] }])
})

test("a hosted page shows with what it was opened, but no token", async () => {
  const { login } = await phone("pages")
  const token = String(login.access_token)
  // The server decodes the angle brackets from the query, so the page has to write them as numeric
  // entities, 60 and 62, to keep them from becoming markup.
  const page = await (await fetch(`${office.url}/pages/reports?repId=<b>&token=${token}&env=dev`)).text()
  expect(page).toContain("good access token")
  expect(page).toContain("&#60;b&#62;")
  expect(page).not.toContain(token)
})

test("tokens expire, are renewed, and stop being renewed", async () => {
  const { call, send, login } = await phone("tokens")
  const renew = () =>
    send("GET", "/sales/authenticate", undefined, {
      "x-name-space": "tokens",
      refresh_token: String(login.refresh_token),
    })
  // Ends the tokens already given out and sets a lifetime of one minute for new ones. The refresh
  // token still works until the `revoke` below.
  await send("POST", "/control/tokens/tokens", { expire: true, lifetimeMs: 60_000 })
  expect((await call("GET", "/sales/tag")).status).toBe(401)

  const { access_token, exp } = (await renew()).body
  // `exp` is in milliseconds, like `Date.now()`. The time that has passed since the renewal makes
  // the difference smaller, hence an upper bound and not an equality.
  expect(Number(exp) - Date.now()).toBeLessThanOrEqual(60_000)
  const headers = { authorization: String(access_token) }
  expect((await send("GET", "/sales/tag", undefined, headers)).status).toBe(200)

  await send("POST", "/control/tokens/tokens", { revoke: true })
  expect((await renew()).status).toBe(401)
})

test("a visit is open from its start to its end, whichever arrives first", async () => {
  const { call, login } = await phone("visits")
  const [client] = records((await call("GET", "/sales/client")).body.data)
  const visit = { visit_id: "v1", user: login.rep, client: client?._id, client_name: client?.name }
  // Start and end are two writes about one visit: they share the `visit_id` but need a `sync_id`
  // each.
  const start = { ...visit, sync_id: "a", time: Date.now(), start_time: Date.now() }
  const end = { ...visit, sync_id: "b", time: Date.now(), end_time: Date.now(), total_time: 5 }

  await call("POST", "/sales/visit", start)
  expect((await call("GET", "/sales/visit?last=true")).body).toMatchObject({
    visit_id: "v1",
    client: client?._id,
  })
  await call("PUT", "/sales/visit", end)
  expect((await call("GET", "/sales/visit?last=true")).status).toBe(204)

  // The end of the second visit arrives before its start, and the late start must not open it
  // again. With `b` as `sync_id` this call would get the remembered answer, and nothing would be
  // stored for `v2`.
  await call("PUT", "/sales/visit", { ...end, visit_id: "v2", sync_id: "c" })
  await call("POST", "/sales/visit", { ...start, visit_id: "v2", sync_id: "d" })
  expect((await call("GET", "/sales/visit?last=true")).status).toBe(204)
})

test("clients put on a day show in the plan until they are taken off", async () => {
  const { call, login } = await phone("calendar")
  const { assigned_plan } = (await call("GET", `/sales/rep/${login.rep}`)).body
  const [first, second] = records((await call("GET", "/sales/client?page=5")).body.data)
  const [day, next] = [dayOf(moment(3)), dayOf(moment(4))]
  // Reads `entry`, which is declared further down, so it can't be called before the calendar entry
  // has been posted. The filter leaves out clients whom the plan has on that day for another
  // reason.
  const planned = async () => {
    const { build } = (await call("GET", `/sales/plan/${assigned_plan}`)).body
    const entries = records(records(build).find((one) => one.day === day)?.list)
    return entries
      .filter(({ calendar }) => record(calendar)._id === entry._id)
      .map((one) => record(one.client)._id)
  }
  // All seven weekdays with `every: 1` make the entry fall on the chosen day, whatever the weekday
  // on which the test runs.
  const days = ["Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"]
  const clients = [{ client: first?._id }, { client: second?._id }]
  const sent = {
    type: "weekly",
    startsAt: day,
    endsAt: next,
    clients,
    details: { days, every: 1 },
    sync_id: "c",
  }
  const { body: entry } = await call("POST", "/sales/calendar?assignedToMe=true", sent)
  expect(await planned()).toEqual([first?._id, second?._id])

  const { body: known } = await call("GET", `/sales/calendar/${entry._id}`)
  // Sends the entry back as the server gave it, with the first client cut from the list.
  await call("PUT", `/sales/calendar/${entry._id}`, { ...known, clients: clients.slice(1) })
  expect(await planned()).toEqual([second?._id])
})

test("an invoice takes from the van and adds to the balance, a payment lowers it", async () => {
  const { call, login } = await phone("money")
  const { assigned_warehouse } = (await call("GET", `/sales/rep/${login.rep}`)).body
  const stock = async () =>
    records((await call("GET", `/sales/inventory?warehouse_id=${assigned_warehouse}`)).body.data)[0]
  // The sums below are absolute, so this client has to start with nothing owed and nothing paid.
  const [client] = records((await call("GET", "/sales/client?page=3")).body.data)
  const balance = async () => {
    const { body } = await call("GET", `/sales/clientbalancesummary?client_id=${client?._id}`)
    const { total_balance, total_payment } = records(body.data)[0]!
    return [total_balance, total_payment]
  }
  const before = await stock()
  const invoice = {
    ...{ sync_id: "i", client_id: client?._id, total: 5000, origin_warehouse: assigned_warehouse },
    items: [{ base_unit_qty: 2, variant: { variant_id: before?.variant_id } }],
  }
  await call("POST", "/sales/fullinvoices", invoice)
  // Sent twice with one `sync_id`: the second call gets the remembered answer, so the van loses 2
  // units, not 4, and the balance is 5000, not 10,000.
  await call("POST", "/sales/fullinvoices", invoice)
  expect((await stock())?.qty).toBe(Number(before?.qty) - 2)
  expect(await balance()).toEqual([5000, 0])
  await call("POST", "/sales/payments", { sync_id: "p", client_id: client?._id, amount: 2000 })
  expect(await balance()).toEqual([3000, 2000])
  // A return has a negative total and lists its goods in `return_items`. The balance goes from
  // 3000 to 2500.
  const { body: back } = await call("POST", "/sales/fullinvoices", {
    ...{ sync_id: "b", client_id: client?._id, total: -500, origin_warehouse: assigned_warehouse },
    ...{ partially_returned_from: objectId("invoices", 0), items: [] },
    return_items: [{ base_unit_qty: 1, variant: { variant_id: before?.variant_id } }],
  })
  // It is no payment, brings no goods into the van, and doesn't use up one of the phone's own numbers.
  expect(await balance()).toEqual([2500, 2000])
  expect((await stock())?.qty).toBe(Number(before?.qty) - 2)
  expect(back).toMatchObject({ serial_number: { formatted: "RTN-0-1" } })
})

test("the day's report opens with what the van held before it was loaded", async () => {
  const { call, login } = await phone("evening")
  const { assigned_warehouse: van, assigned_main_warehouse: main } = (
    await call("GET", `/sales/rep/${login.rep}`)
  ).body
  const [stock] = records((await call("GET", `/sales/inventory?warehouse_id=${van}`)).body.data)
  const variant_id = stock?.variant_id
  const shared = { creator: { _id: login.rep }, time: Date.now() }
  // Loading 24, unloading 4 and selling 2 leaves 24 - 4 - 2 = 18 more than at the start.
  const load = { ...shared, from: main, to: van, variants: [{ variant_id, base_unit_qty: 24 }] }
  const unload = { ...shared, from: van, to: main, variants: [{ variant_id, base_unit_qty: 4 }] }
  await call("POST", "/sales/transfer", { ...load, sync_id: "l" })
  await call("POST", "/sales/transfer", { ...unload, sync_id: "u" })
  await call("POST", "/sales/fullinvoices", {
    ...{ ...shared, sync_id: "i", origin_warehouse: van },
    items: [{ base_unit_qty: 2, variant: { variant_id } }],
  })
  const { body } = await call("GET", `/sales/day-report?repid=${login.rep}&day=${dayOf(Date.now())}`)
  const qty = Number(stock?.qty)
  // The report gives `transfer` and `sales` in thousandths, so 20 units are 20,000 and 2 are 2000,
  // while the opening and closing quantities are in whole units.
  expect(records(records(body.inventory)[0]?.inventory)[0]).toMatchObject({
    ...{ openQty: qty, transfer: 20_000, sales: 2000, endQty: qty + 18 },
  })
})

test("what comes back from an invoice leaves less of it to return and to pay", async () => {
  const { call } = await phone("returns")
  // Page 5 with 4 to a page starts at the 17th invoice. The test reads it twice and counts on that
  // place holding the same invoice after the return is posted.
  const invoice = async () =>
    records((await call("GET", "/sales/fullinvoices?page=5&per_page=4")).body.data)[0]!
  const before = await invoice()
  const [first, second] = records(before.items)
  // `returned_from_item_index` counts from 0, so 1 means the second item.
  await call("POST", "/sales/fullinvoices", {
    ...{ sync_id: "r", client_id: before.client_id, partially_returned_from: before._id, total: -900 },
    return_items: [{ ...second, base_unit_qty: 3, returned_from_item_index: 1 }],
  })
  // The empty object matches anything, but it has to be there, because the invoice has three items
  // and array lengths are compared.
  expect(await invoice()).toMatchObject({
    items: [{ variant: first?.variant }, { returned_base_unit_qty: 3 }, {}],
    paymentsData: { balance: Number(record(before.paymentsData).balance) - 900 },
  })
})

test("a command reaches the connected phone at once and waits for the others, each in its own partition", async () => {
  const { login, send } = await phone("sync")
  const socket = new WebSocket(`${office.url.replace("http", "ws")}/sync`)
  await once(socket, "open")
  // Waits for the next message that arrives after the call. One that came earlier is missed, so
  // the listener must be in place before whatever causes the message.
  const said = async () => record(JSON.parse(String((await once(socket, "message"))[0])))
  const ask = (request: Json) => {
    socket.send(JSON.stringify(request))
    return said()
  }
  const collection = "crm.notificationsCenter"
  const other = objectId("reps", 1)

  // The socket takes the `realm_token` and refuses the access token that the HTTP calls use. After
  // that it opens the rep's own partition but not another rep's.
  expect(await ask({ id: 1, do: "signIn", token: login.access_token })).toMatchObject({ id: 1, ok: false })
  expect(await ask({ id: 2, do: "signIn", token: login.realm_token })).toMatchObject({ ok: true })
  expect(await ask({ id: 3, do: "open", partition: other })).toMatchObject({ ok: false })
  expect(await ask({ id: 4, do: "open", partition: login.rep })).toMatchObject({ ok: true })
  expect(await ask({ id: 5, do: "watch", collection })).toMatchObject({ records: [] })

  // Starts to listen before the command is posted, since the notice can arrive before the HTTP
  // answer does.
  const notice = said()
  await send("POST", "/control/sync/commands", { command: "update-clients" })
  const [received] = records((await notice).inserted)
  expect(received).toMatchObject({ command: "update-clients", executed: false })
  // Two messages follow, the answer and the notice of this change. The first is enough.
  await ask({ id: 6, do: "set", collection, _id: received?._id, field: "executed", value: true })

  const { commands } = office.world("sync").tables
  expect(commands.find(received?._id)?.executed).toBe(true)
  // The one command went to each rep as a separate row, so marking the first as executed leaves
  // the other rep's waiting.
  expect(commands.filter(({ partition }) => partition === other)).toMatchObject([{ executed: false }])
  socket.close()
})
