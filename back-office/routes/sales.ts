/*
 * Handles the trade of a van: invoices, orders, payments, transfers, stock and the online basket.
 * Posting a document numbers it if the phone hasn't, stores it and books what follows from it,
 * such as a payment or a change of stock. Balances aren't stored but worked out from invoices and
 * payments at each request. Payments and invoices are matched by the formatted serial number, so
 * that number has to stay the same on both. Amounts are kept in thousandths of the currency unit.
 */
import { caller, create, list, one, whole } from "../answers"
import { type Call, type Route, refuse } from "../call"
import { idOf, items, type Json, number, record, records, text } from "../json"
import { priceDocument } from "../pricing"
import { dayOf } from "../seed/random"
import type { Row } from "../table"

type PriceRow = Row & { variant_id: string; price: number }

/**
 * Issue dates are compared as text, with the day itself included here and in `issuedTo`.
 */
const issuedFrom = (row: Row, [day = ""]: string[]) => text(row.issue_date) >= day
const issuedTo = (row: Row, [day = ""]: string[]) => text(row.issue_date) <= day

export const salesRoutes: Route[] = [
  ["GET /sales/product", list("products")],
  ["GET /sales/msl-products", list("salesListItems")],
  ["GET /sales/inventory", list("inventory")],
  ["GET /sales/measureunits", list("measureUnits")],
  ["GET /sales/tax", list("taxes")],
  ["GET /sales/warehouse", list("warehouses")],
  ["GET /sales/warehouse/:id", one("warehouses")],
  ["GET /sales/pricelists", list("priceLists")],
  ["GET /sales/pricelistsitems", list("priceListItems")],
  ["GET /sales/return-reason", list("returnReasons")],
  ["GET /sales/sales-custom-invoice-prints", list("invoicePrints")],
  ["GET /sales/latest-serial", latestSerials],

  [
    "GET /sales/fullinvoices",
    list("invoices", { where: { from_issue_date: issuedFrom, to_issue_date: issuedTo }, shape: withBalance }),
  ],
  ["POST /sales/fullinvoices", postInvoice],
  ["GET /sales/proforma?latestserial=true", (call) => ({ count: lastCount(call, "orders") })],
  ["GET /sales/proforma", list("orders", { newest: "time" })],
  ["POST /sales/proforma", create("orders", (call) => ({ status: "pending", ...numbered(call, "orders") }))],
  [
    "GET /sales/payments",
    list("payments", { where: { clients: "client_id" }, newest: "time", shape: withBank }),
  ],
  ["POST /sales/payments", create("payments", (call) => numbered(call, "payments"))],
  ["GET /sales/clientbalancesummary", (call) => whole([balance(call)])],
  ["GET /sales/statement-report", statement],
  ["GET /sales/bankslists", ({ world }) => world.tables.banks.slice()],
  ["GET /sales/transfer", list("transfers", { newest: "time" })],
  ["POST /sales/transfer", postTransfer],

  ["GET /sales/cart", (call) => whole([cartOf(call, call.query)].filter((cart) => cart !== undefined))],
  ["POST /sales/cart", priceCart, { repeatable: true }],
  ["DELETE /sales/cart", clearCart],
  ["GET /sales/promotions", list("promotions")],
  ["POST /sales/product-promotion", freeItems, { repeatable: true }],
]

/**
 * The keys are names of tables, the values the prefixes of their serial numbers.
 */
const kinds = { invoices: "INV", orders: "PRO", payments: "PAY", transfers: "TRN" } as const
type Kind = keyof typeof kinds

/**
 * An identifier in the query goes before the one on the representative's record.
 */
const identifier = ({ world, account, query }: Call) =>
  text(query.repidentifier ?? record(world.tables.reps.find(account)).identifier)

/**
 * Takes the highest count and not the number of rows, so a gap doesn't make a number come twice:
 * counts 1, 2 and 5 give 5, and the next document gets 6. Without any document of this identifier
 * it is 0.
 */
const lastCount = (call: Call, kind: Kind, serial = "serial_number", own = identifier(call)) => {
  const serials = call.world.tables[kind].slice().map((row) => record(row[serial]))
  return Math.max(
    0,
    ...serials.filter((one) => text(one.identifier) === own).map(({ count }) => number(count)),
  )
}

/**
 * Returns have a series of their own, though they are stored on invoices. Form results are simply
 * counted.
 */
function latestSerials(call: Call) {
  return {
    invoice: lastCount(call, "invoices"),
    proforma: lastCount(call, "orders"),
    returns: lastCount(call, "invoices", "return_serial_number"),
    payment: lastCount(call, "payments"),
    transfer: lastCount(call, "transfers"),
    settlement: 0,
    formResult: call.world.tables.formResults.filter(
      ({ serial_number }) => text(record(serial_number).identifier) === identifier(call),
    ).length,
  }
}

/**
 * Numbers a document that the phone sends without a number, as it does with promotions. A partial return is
 * counted under identifier 0: under the phone's own, its number would come again with the phone's next
 * document.
 */
const numbered = (call: Call, kind: Kind, serial = "serial_number", prefix: string = kinds[kind]): Json => {
  // A number given by the phone stays: spreading the empty object changes nothing.
  if (call.body[serial]) return {}
  const own = call.body.partially_returned_from ? "0" : identifier(call)
  // If the highest count for identifier A7 is 4, the next invoice becomes `INV-A7-5`.
  const count = lastCount(call, kind, serial, own) + 1
  return { [serial]: { formatted: `${prefix}-${own}-${count}`, identifier: own, count } }
}

function postInvoice(call: Call) {
  const { world, body } = call
  const paid = number(record(body.payment).amount)
  // A return number is added only if there are returned lines; otherwise the length 0 is spread,
  // which adds nothing. A partial return takes the prefix RTN for its main number as well.
  const invoice = create("invoices", () => ({
    is_void: false,
    payment_type: body.payment_type ?? (paid ? "cash" : "credit"),
    ...numbered(call, "invoices", "serial_number", body.partially_returned_from ? "RTN" : "INV"),
    ...(records(body.return_items).length && numbered(call, "invoices", "return_serial_number", "RTN")),
  }))(call) as Row
  if (paid) {
    // Money paid on the spot becomes a payment of its own, linked to the invoice by the serial
    // number. It is read from the stored invoice, because the number may have been given only just
    // now.
    const { client_id, client_name, currency, serial_number, total, time } = invoice
    // The empty body matters: with the invoice's body, `numbered` would find the invoice's serial
    // number and give the payment none, or count it under 0 for a partial return.
    world.tables.payments.put({
      ...numbered({ ...call, body: {} }, "payments"),
      ...{ client_id, client_name, currency, time, creator: caller(call) },
      amount: paid,
      payment_type: "cash",
      paytime: dayOf(number(time)),
      LinkedTxn: { Txn_serial_number: serial_number, Txn_invoice_total: total, TxnType: "invoice" },
    })
  }
  if (body.partially_returned_from) takeBack(call)
  else {
    // Sold goods leave the van and returned ones enter it, both in the warehouse the invoice
    // names.
    move(call, body.origin_warehouse, records(body.items), -1)
    move(call, body.origin_warehouse, records(body.return_items), 1)
  }
  return invoice
}

/** Notes on the invoice what a partial return has given back. Its goods don't go into the van. */
function takeBack({ world, body }: Call) {
  const invoice = world.tables.invoices.find(body.partially_returned_from)
  if (!invoice) return
  const back = records(body.return_items)
  // Returned lines point to the invoice's lines by position, so the order of `items` must not
  // change. The quantity adds to earlier returns: 2 given back before and 3 now make 5.
  const items = records(invoice.items).map((line, index) => ({
    ...line,
    returned_base_unit_qty: back
      .filter(({ returned_from_item_index }) => returned_from_item_index === index)
      .reduce((sum, { base_unit_qty }) => sum + number(base_unit_qty), number(line.returned_base_unit_qty)),
  }))
  world.tables.invoices.put({ _id: invoice._id, items })
}

/** Stock that comes into a warehouse (1) or leaves it (-1). */
function move({ world }: Call, warehouse: unknown, lines: Json[], direction: 1 | -1) {
  const { inventory } = world.tables
  // Stock is read anew for each line, so two lines of the same variant both count.
  for (const line of lines) {
    // The variant's id stands on the line itself in a transfer and may be inside `variant` on an
    // invoice.
    const variant = idOf(line.variant_id ?? record(line.variant).variant_id)
    const quantity = number(line.base_unit_qty ?? line.qty) * direction
    const [row] = inventory.filter(
      (stock) => stock.warehouse_id === warehouse && stock.variant_id === variant,
    )
    const UpdatedAt = new Date().toISOString()
    // A variant that the warehouse has no row for is passed over; no row is made for it. Nothing
    // here stops the quantity from falling below zero.
    if (row) inventory.put({ _id: row._id, qty: number(row.qty) + quantity, UpdatedAt })
  }
}

function postTransfer(call: Call) {
  const { world, body } = call
  // Looks up one end of the transfer and keeps only a few of its fields.
  const end = (id: unknown) => {
    const { _id, name, disabled } = record(world.tables.warehouses.find(id))
    if (!_id) throw refuse("There is no such warehouse")
    return { _id, name, disabled }
  }
  // Both warehouses are checked before any stock moves, so an unknown one leaves the stock as it
  // was.
  const [from, to] = [end(body.from), end(body.to)]
  // Lifts the variant's fields up to the line. Where both have a field of the same name, the
  // line's own wins.
  const lines = records(body.variants).map((line) => ({ ...record(line.variant), ...line }))
  move(call, from._id, lines, -1)
  move(call, to._id, lines, 1)
  return create("transfers", () => ({
    ...numbered(call, "transfers"),
    from,
    to,
    variants: lines,
    status: "processed",
  }))(call)
}

/**
 * Sums the payments linked to one invoice by its formatted number.
 */
const paidOn = ({ world }: Call, invoice: Json) =>
  world.tables.payments
    .filter(({ LinkedTxn }) => {
      const { formatted } = record(record(LinkedTxn).Txn_serial_number)
      // Without the first test, a payment with no link would match an invoice with no number,
      // since both are undefined.
      return Boolean(formatted) && formatted === record(invoice.serial_number).formatted
    })
    .reduce((sum, { amount }) => sum + number(amount), 0)

/** What is left to pay: returns of its goods count as well as payments. */
const leftOf = (call: Call, invoice: Json) => {
  const returns = call.world.tables.invoices.filter((row) => row.partially_returned_from === invoice._id)
  // Totals of returns are added, so a negative one lowers the debt: 10000 with a return of -2000
  // and 5000 paid leaves 3000. Overpaying gives 0, not a negative rest.
  const due = returns.reduce((sum, { total }) => sum + number(total), number(invoice.total))
  return Math.max(due - paidOn(call, invoice), 0)
}

function withBalance(invoice: Json, call: Call): Json {
  const paid = paidOn(call, invoice)
  const left = leftOf(call, invoice)
  // What is left is looked at first, so an invoice whose goods all came back counts as paid even
  // without a payment.
  const status = left === 0 ? "paid" : paid ? "partially_paid" : "unpaid"
  return { ...invoice, ...printed(invoice, call), status, paymentsData: { paid, balance: left } }
}

/** What only the back office can put on a receipt: the total in words and the QR code for the tax office. */
function printed({ total, currency, time, tax_amount }: Json, { world }: Call): Json {
  const sales = record(world.tables.settings.filter((row) => Boolean(row.sales))[0]?.sales)
  // Turns thousandths into units with three decimals: 12500 becomes `12.500`.
  const amount = (number(total) / 1000).toFixed(3)
  const fields = [sales.name_on_invoice, sales.tax_number, new Date(number(time)).toISOString(), amount]
  // Writes each field as its number, its length and its bytes. The number comes from the position,
  // so the order of the fields is fixed. The length counts bytes, not characters, as an Arabic
  // letter takes two, and it has a single byte, so a field can't be longer than 255.
  const tlv = [...fields, (number(tax_amount) / 1000).toFixed(3)].map((value, index) => {
    const bytes = Buffer.from(text(value))
    return Buffer.from([index + 1, bytes.length, ...bytes])
  })
  return {
    total_word: `only ${amount} ${currency}`,
    total_local_word: `فقط ${amount} لا غير`,
    qr_code_tlv: Buffer.concat(tlv).toString("base64"),
  }
}

/** Replaces the id by which a phone names a cheque's bank with the bank's record. */
function withBank(payment: Json, { world }: Call): Json {
  const check = record(payment.check)
  // A payment without a bank is passed on unchanged.
  return check.bank ? { ...payment, check: { ...check, bank: world.tables.banks.find(check.bank) } } : payment
}

/** All that a client bought and paid, oldest first. A payment lowers the balance. */
function transactions({ world }: Call, client: string) {
  const own = (row: Row) => row.client_id === client
  const entry = (row: Row, amount: number) => ({
    time: number(row.time),
    description: text(record(row.serial_number).formatted),
    amount,
  })
  // Both kinds are merged and sorted by time, because `statement` builds a running balance from
  // this order.
  return [
    ...world.tables.invoices.filter(own).map((row) => entry(row, number(row.total))),
    ...world.tables.payments.filter(own).map((row) => entry(row, -number(row.amount))),
  ].sort((one, other) => one.time - other.time)
}

/**
 * Gathers the totals of one client. The balance comes from all transactions and can fall below
 * zero, while the overdue part is summed invoice by invoice with `leftOf`, which never does.
 */
function balance(call: Call) {
  const { world, query } = call
  const client = record(world.tables.clients.find(query.client_id))
  const invoices = world.tables.invoices.filter((row) => row.client_id === query.client_id)
  const sum = (field: string) => invoices.reduce((total, row) => total + number(row[field]), 0)
  const entries = transactions(call, text(query.client_id))
  // An invoice due today isn't late yet.
  const late = invoices.filter((row) => text(row.due_date) < dayOf(Date.now()))
  return {
    client_id: query.client_id,
    client_name: client.name,
    total_balance: entries.reduce((total, { amount }) => total + amount, 0),
    total_return: sum("return_total"),
    total_invoice: sum("pre_total"),
    total_payment: world.tables.payments
      .filter((row) => row.client_id === query.client_id)
      .reduce((total, { amount }) => total + number(amount), 0),
    total_invoice_exceeding_grace: late.reduce((total, row) => total + leftOf(call, row), 0),
    invoice_balance_limit: number(client.invoice_balance_limit),
  }
}

function statement(call: Call) {
  const { user, from_time, to_time, per_page } = call.query
  // The balance runs over all transactions before the period is cut out, so the first line inside
  // it already contains what came earlier. With an invoice of 10000 before the period and a
  // payment of 4000 in it, the balance carried forward is 10, and the line shows -4 and 6.
  let running = 0
  const entries = transactions(call, text(user)).map((entry) => {
    running += entry.amount
    return { ...entry, balance: running }
  })
  const inside = entries.filter(({ time }) => time >= number(from_time) && time <= number(to_time))
  const earlier = entries.filter(({ time }) => time < number(from_time))
  // Newest first, ten lines unless the query says otherwise. `reverse` works in place, but only on
  // the list that `filter` has just made.
  const newest = inside.reverse().slice(0, number(per_page) || 10)
  // The phone prints a statement's amounts as they are sent: in currency units, not in thousandths.
  const printed = newest.map(({ amount, balance, ...entry }) => ({
    ...entry,
    amount: amount / 1000,
    balance: balance / 1000,
  }))
  // The last balance before the period, or 0 if nothing came before it.
  return { ...whole(printed), balanceForward: (earlier.at(-1)?.balance ?? 0) / 1000 }
}

/**
 * A client has one basket for each type of document; the result is undefined if there is none yet.
 */
const cartOf = ({ world }: Call, { client_id, type }: Json) =>
  world.tables.carts.filter((cart) => cart.client_id === client_id && cart.type === type)[0]

/** Prices the online basket, with the prices and promotions of the back office. */
function priceCart(call: Call) {
  const { world, body, query } = call
  const isSkipped = ({ _id }: Row) => records(body.skipped_promotions).some((skipped) => skipped._id === _id)
  // `skip_promos` turns off all promotions, `skipped_promotions` just the ones listed.
  const offers = body.skip_promos
    ? []
    : world.tables.promotions.filter((offer) => !offer.disabled && !isSkipped(offer))
  // A promotion applies to a line if it names the line's product.
  const offersFor = (line: Json) =>
    offers.filter((offer) => items(offer.product).includes(idOf(record(line.variant).product_id)))
  // Only the first matching promotion sets the line's deduction, though the notes name all that
  // match.
  const lines = records(body.items).map(
    (line): Json => ({
      ...line,
      promotions: { ...record(line.promotions), lineDeductionRatio: number(offersFor(line)[0]?.ratio) },
      ...(query.skip_notes === "false" && { notes: offersFor(line).map(asNote) }),
    }),
  )
  // Promotions that match no line are left off the basket.
  const applied = offers.filter((offer) => lines.some((line) => offersFor(line).includes(offer)))
  // Returned goods need a price too, so their variants are looked up with the sold ones.
  const sold = [...lines, ...records(body.return_items)].map((line) => idOf(record(line.variant).variant_id))
  const { sv_priceList } = record(world.tables.clients.find(body.client_id))
  const prices = world.tables.priceListItems.filter(
    ({ pricelist_id, variant_id }) => pricelist_id === sv_priceList && sold.includes(text(variant_id)),
  )
  const cart = priceDocument({ ...body, items: lines }, prices as PriceRow[])
  // Stock is checked for invoices alone; other types of basket are processable whatever the van
  // holds.
  const failure_reasons = body.type === "invoice" ? shortages(call, records(cart.items)) : []
  // The id of the earlier basket is passed along, so that pricing again replaces it instead of
  // adding another.
  return world.tables.carts.put({
    ...cart,
    _id: cartOf(call, body)?._id,
    promotions: applied.map(({ _id, name }) => ({ _id, name })),
    processable: !failure_reasons.length,
    failure_reasons,
  })
}

/**
 * Tells where an invoice sells more than the van holds. Several lines can have the same variant, free ones
 * too.
 */
function shortages({ world, body }: Call, lines: Json[]) {
  // Quantities are summed by variant before the comparison. With 10 in stock, lines of 6 and 5
  // would each pass alone, but together they need 11.
  const sold = new Map<string, { name: unknown; quantity: number }>()
  for (const line of lines) {
    const { variant_id, product_name: name } = record(line.variant)
    const { quantity = 0 } = sold.get(idOf(variant_id)) ?? {}
    sold.set(idOf(variant_id), { name, quantity: quantity + number(line.base_unit_qty) })
  }
  return [...sold].flatMap(([variant, { name, quantity }]) => {
    const [stock] = world.tables.inventory.filter(
      (row) => row.warehouse_id === body.origin_warehouse && row.variant_id === variant,
    )
    // A variant without a stock row in this warehouse gives no message.
    const isShort = stock && number(stock.qty) < quantity
    return isShort ? [`Only ${stock.qty} of ${name} are left in the van`] : []
  })
}

const asNote = (offer: Row) => ({
  promotion_id: offer._id,
  promotion_name: offer.name,
  promotion_description: offer.description,
  expires_at: offer.to,
})

function clearCart(call: Call) {
  return { deleted: call.world.tables.carts.remove(cartOf(call, call.query)?._id) }
}

/** What a promotion gives for free: one piece for each dozen in the basket. */
function freeItems(call: Call) {
  const { world, body } = call
  const offer = record(world.tables.promotions.find(body.promotion_id))
  // Reads the basket that `priceCart` has stored, so that has to come first; without a basket the
  // answer is an empty list.
  const basket = records(cartOf(call, { client_id: body.client_id, type: body.type })?.items)
  const lines = basket.filter((line) => items(offer.product).includes(idOf(record(line.variant).product_id)))
  const chosen = records(body.additional_items)
  // A free piece is given in the parent unit, or in the line's own if there is no parent.
  const pieceOf = ({ measureunit }: Json) =>
    world.tables.measureUnits.find(record(measureunit).parent) ?? measureunit
  // The quantity chosen before is matched by the line's `_id`. The limit is one for each full
  // dozen of base units: 30 give 2, 11 give 0. A promotion with a ratio lowers the price instead,
  // so its limit is 0.
  const additional_items = lines.map((line) => ({
    ...line,
    measureunit: pieceOf(line),
    qty: number(chosen.find(({ _id }) => _id === line._id)?.qty),
    overwritePrice: 0,
    limit: offer.ratio ? 0 : Math.floor(number(line.base_unit_qty) / 12),
  }))
  return { additional_items }
}
