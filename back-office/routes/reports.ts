/*
 * Builds sales charts and day reports from the stored invoices, payments, transfers and stock, and
 * stands in for the pages that a phone opens. For charts, `sales` flattens invoices into single
 * lines, `grouped` sums these by a name, and `chart` picks the calculation that the query names. A
 * day report works from whole documents instead and reckons the opening stock backwards from the
 * present one. Nothing here changes these records; only the support log is written.
 */
import { create } from "../answers"
import { type Call, Reply, type Route } from "../call"
import { items, type Json, number, record, records, text } from "../json"
import { dayOf } from "../seed/random"
import { readTicket } from "../tokens"

export const reportRoutes: Route[] = [
  ["GET /sales/sales-charts", chart],
  ["GET /sales/day-report", dayReport],
  ["POST /sales/unsynced-log", create("supportLogs")],

  ["GET /pages/reports", page, { open: true }],
  ["GET /pages/ar/reports", page, { open: true }],
  ["GET /pages/dashboards", page, { open: true }],
  ["GET /pages/ar/dashboards", page, { open: true }],
  ["GET /pages/timeline", page, { open: true }],
]

/** All that was sold between two days, line by line. */
const sales = ({ world, query }: Call) =>
  world.tables.invoices
    .filter(({ issue_date, creator }) => {
      // Days are compared as text, and both ends are included.
      const day = text(issue_date)
      return day >= text(query.from) && day <= text(query.to) && record(creator)._id === query.creators
    })
    .flatMap((invoice) =>
      records(invoice.items).map((line) => ({ invoice, line, variant: record(line.variant) })),
    )
/**
 * One sold line with its invoice. An invoice with three lines comes three times, so its own total
 * mustn't be summed over sales.
 */
type Sale = ReturnType<typeof sales>[number]

/** Sums up sales by a name, the highest total first, and answers the first `pageSize` of them. */
const grouped = (sold: Sale[], nameOf: (sale: Sale) => unknown, pageSize: unknown = "") => {
  // Sales of 500 for A, 300 for B and 200 for A give A 700 and B 300; a `pageSize` of 1 leaves A.
  // Sales without a name share one group.
  const groups = new Map<string, Sale[]>()
  for (const sale of sold) {
    const name = text(nameOf(sale))
    groups.set(name, [...(groups.get(name) ?? []), sale])
  }
  // `first` is a sample sale, from which a caller can read fields other than the name. A page size
  // of 0 turns into `undefined`, which means no limit.
  return [...groups]
    .map(([name, own]) => ({
      name,
      clients: new Set(own.map(({ invoice }) => invoice.client_id)).size,
      totalPrice: own.reduce((sum, { line }) => sum + number(line.line_total), 0),
      qty: own.reduce((sum, { line }) => sum + number(line.base_unit_qty), 0),
      first: own[0]!,
    }))
    .sort((one, other) => other.totalPrice - one.totalPrice)
    .slice(0, number(pageSize) || undefined)
}

function chart(call: Call) {
  const { world, query } = call
  const sold = sales(call)
  // The set brings each invoice back to one entry. It compares objects, which works because
  // `sales` puts the same invoice object on all its lines.
  const invoices = new Set(sold.map(({ invoice }) => invoice))
  const product = ({ variant }: Sale) => world.tables.products.find(variant.product_id)
  const client = ({ invoice }: Sale) => record(world.tables.clients.find(invoice.client_id))
  // Makes a function that reads the client's first tag of the given type, to be used like the
  // other breakdowns.
  const tag = (type: string) => (sale: Sale) =>
    records(client(sale).tags).find((one) => one.type === type)?.tag
  const breakdowns: Record<string, (sale: Sale) => unknown> = {
    category: (sale) => record(product(sale)?.category).name,
    subcategory: (sale) => records(product(sale)?.sub_category)[0]?.name,
    clients: (sale) => client(sale).name,
    area: tag("area"),
    client: tag("client"),
  }
  // These are functions, so that only the chart asked for is calculated.
  const charts: Record<string, () => unknown> = {
    // Money comes from the invoices' own totals here, not from their lines. Invoices without sold
    // lines aren't among them, since `sold` has nothing of theirs.
    invoicesSummary: () => ({
      "Total Sales": [...invoices].reduce((sum, { total }) => sum + number(total), 0),
      "Clients Sold": new Set([...invoices].map(({ client_id }) => client_id)).size,
      "Variants Sold": new Set(sold.map(({ variant }) => variant.variant_id)).size,
      Invoices: invoices.size,
      Returns: [...invoices].filter(({ return_items }) => items(return_items).length).length,
    }),
    // With an unknown `categoryType` everything falls into one group with an empty name.
    salesByCategory: () =>
      grouped(sold, breakdowns[text(query.categoryType)] ?? (() => ""), query.pageSize).map(withoutFirst),
    // `grouped` puts the highest total first, so the days have to be sorted again by date.
    issueDateSummary: () => ({
      data: grouped(sold, ({ invoice }) => invoice.issue_date)
        .map(({ name, clients, totalPrice }) => ({ issue_date: name, clients, totalPrice }))
        .sort((one, other) => one.issue_date.localeCompare(other.issue_date)),
    }),
    topProducts: () => ({
      data: grouped(sold, ({ variant }) => variant.product_name, query.pageSize).map(
        ({ name, totalPrice }) => ({
          product_name: name,
          totalPrice,
        }),
      ),
    }),
    // Groups by the variant's id, so that two variants with the same name stay apart; the names
    // then come from the first sale.
    productRepSales: () => {
      const data = grouped(sold, ({ variant }) => variant.variant_id).map(({ first, qty, totalPrice }) => ({
        product_name: first.variant.product_name,
        variant_name: first.variant.variant_name,
        qty,
        totalPrice,
      }))
      const sum = (field: "qty" | "totalPrice") => data.reduce((total, row) => total + row[field], 0)
      return { data, absoluteTotal: sum("totalPrice"), absoluteQty: sum("qty") }
    },
    topClientsSold: () => ({ data: grouped(sold, ({ invoice }) => invoice.client_name).map(withoutFirst) }),
    achievingReps: () => ({
      data: grouped(sold, ({ invoice }) => record(invoice.creator).name).map(withoutFirst),
    }),
  }
  // An unknown chart type gets an empty list, not an error.
  return charts[text(query.chartType)]?.() ?? { data: [] }
}
/**
 * Takes out the sample sale, which would otherwise send a whole invoice along with each group.
 */
const withoutFirst = ({ first, ...rest }: { first: Sale } & Json) => rest

/** Money and stock of one representative's day. */
function dayReport({ world, query }: Call) {
  // A record belongs to the report by its creator and by the day of its `time`, not by its issue
  // date.
  const isOwn = (row: Json) =>
    record(row.creator)._id === query.repid && dayOf(number(row.time)) === query.day
  const invoices = world.tables.invoices.filter(isOwn)
  const payments = world.tables.payments.filter(isOwn)
  // Transfers alone don't make a report: without an invoice or a payment the day counts as empty.
  if (!invoices.length && !payments.length) return { empty: true }

  const sum = (rows: Json[], field: string) => rows.reduce((total, row) => total + number(row[field]), 0)
  const paid = (type: string) =>
    sum(
      payments.filter((row) => row.payment_type === type),
      "amount",
    )
  const [cash, check] = [paid("cash"), paid("check")]
  // The stock reported is that of the warehouse assigned to the representative.
  const warehouse = record(
    world.tables.warehouses.find(record(world.tables.reps.find(query.repid)).assigned_warehouse),
  )
  // Adds up the base units of one variant over the day's invoices, either sold or returned.
  const moved = (field: "items" | "return_items", variant: unknown) =>
    sum(
      invoices
        // Goods that were returned from an issued invoice don't go into the van.
        .filter((row) => !row.partially_returned_from)
        .flatMap((row) => records(row[field]))
        .filter((line) => record(line.variant).variant_id === variant),
      "base_unit_qty",
    )
  const transfers = world.tables.transfers.filter(isOwn)
  /** What was loaded, less what was unloaded. */
  const transferred = (variant: unknown) =>
    transfers.reduce((total, { to, variants }) => {
      const lines = records(variants).filter((line) => line.variant_id === variant)
      const quantity = sum(lines, "base_unit_qty")
      // A transfer to the representative's own warehouse adds to the load; any other of the day's
      // transfers takes from it. Loading 20 and unloading 5 gives 15.
      return total + (record(to)._id === warehouse._id ? quantity : -quantity)
    }, 0)
  const inventory = world.tables.inventory
    .filter((row) => row.warehouse_id === warehouse._id)
    .map((row) => {
      // The opening quantity is found by undoing the day's moves. With 10 in stock now, 5 sold, 1
      // returned and 8 loaded, it is 10 + 5 - 1 - 8 = 6; forwards, 6 + 8 - 5 + 1 is 10 again.
      const [sold, returned] = [moved("items", row.variant_id), moved("return_items", row.variant_id)]
      const loaded = transferred(row.variant_id)
      return {
        productname: row.product_name,
        variantName: row.variant_name,
        openQty: number(row.qty) + sold - returned - loaded,
        // Quantities moved are sent in thousandths, those in stock aren't.
        transfer: loaded * 1000,
        sales: sold * 1000,
        returns: returned * 1000,
        adjustment: 0,
        endQty: row.qty,
      }
    })
  // No opening cash and no settlement are reckoned, so the closing cash and cheques equal the
  // day's payments.
  return {
    empty: false,
    financial: {
      ...{ startCash: 0, startCheck: 0, CashSettlement: 0, CheckSettlement: 0 },
      ...{ paymentCash: cash, paymentCheck: check, adjustedCash: 0, adjustedCheck: 0, adjustedCredit: 0 },
      ...{ total: sum(invoices, "pre_total"), returnTotal: sum(invoices, "return_total") },
      ...{ endCash: cash, endCheck: check },
    },
    inventory: [{ warehouse_name: warehouse.name, inventory }],
  }
}

/** Stands for a hosted page and shows its query. Of a token it shows only the kind and the company. */
function page({ url, query }: Call) {
  // Keys and values come from the address, so signs that mean something in HTML are replaced by
  // their character numbers. Without this a value could break the table.
  const safe = (value: string) => value.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`)
  const shown = ([key, value]: [string, string]) => {
    const ticket = readTicket(value)
    // A value is hidden if its key mentions a token or if it can be read as one, whatever its key.
    // An unreadable value under `token` shows as "a wrong token".
    const isSecret = /token/i.test(key) || ticket
    return [
      key,
      isSecret ? `a ${ticket ? `good ${ticket.kind} token of ${ticket.namespace}` : "wrong token"}` : value,
    ]
  }
  const title = safe(url.pathname.replace("/pages/", ""))
  const rows = Object.entries(query)
    .map(shown)
    .map(([key = "", value = ""]) => `<tr><th>${safe(key)}</th><td>${safe(value)}</td></tr>`)
  const style = "body{font:16px system-ui;margin:24px}th{text-align:start;padding-inline-end:16px}"
  return new Reply(
    200,
    `<!doctype html><html><meta name="viewport" content="width=device-width"><title>${title}</title>
<style>${style}</style><h1 class="adm-nav-bar-title">${title}</h1><div id="client-filter">All clients</div>
<table>${rows.join("")}</table></html>`,
  )
}
