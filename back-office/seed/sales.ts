/*
 * Produces the papers of one representative: invoices, orders and payments, with the lists that go
 * with them. `line` copies a product into a document line, `document` puts lines and dates
 * together, and `priceDocument` takes the result before the type is added. Payments read the
 * finished invoices for their totals and serial numbers, so they must be built after them.
 */
import { priceDocument } from "../pricing"
import { objectId, rows } from "../table"
import { clientSeeds } from "./clients"
import { company } from "./company"
import { assortment, productSeeds } from "./products"
import { dayOf, moment, turn } from "./random"

const { measureUnits, taxes } = productSeeds
const [rep] = company.reps
const creator = { _id: rep?._id, rep: rep?._id, type: "rep", name: rep?.name }

/** A line of a sales document, as the phone builds them. */
const line = (index: number, qty: number, measureunit = measureUnits[0]) => {
  // Takes the first size of the product. The price is that of the variant whatever the unit, so a
  // line in boxes differs only in its `measureunit`.
  const product = turn(assortment, index)
  const variant = product.variants[0]!
  return {
    _id: variant._id,
    qty,
    price: variant.price,
    backupPrice: variant.price,
    measureunit,
    tax: taxes.find(({ _id }) => _id === product.sv_tax),
    class: "invoice",
    variant: {
      product_id: product._id,
      product_name: product.name,
      product_local_name: product.local_name,
      variant_id: variant._id,
      variant_name: variant.name,
      variant_local_name: variant.local_name,
      variant_img: variant.variant_img,
      sku: variant.sku,
      barcode: variant.barcode,
      listed_price: variant.price,
    },
  }
}

/**
 * The dates count back from today, and payment is due 30 days after issue. `document("INV", 3,
 * 21)` is for client 3, was issued 21 days ago, is due in 9 days and has the number INV-101-4. The
 * offsets 0, 5 and 11 give three different products, and the third quantity runs from 2 to 5.
 * Documents 4, 9, 14 and so on also take a piece back.
 */
const document = (prefix: string, index: number, daysAgo: number) => ({
  client_id: objectId("clients", index % 12),
  client_name: clientSeeds.clients.make(index % 12).name,
  creator,
  version: 2,
  latest: true,
  is_void: false,
  currency: "JOD",
  company_namespace: ["demo"],
  time: moment(-daysAgo, 11),
  issue_date: dayOf(moment(-daysAgo)),
  due_date: dayOf(moment(30 - daysAgo)),
  serial_number: { formatted: `${prefix}-101-${index + 1}`, identifier: "101", count: index + 1 },
  origin_warehouse: rep?.assigned_warehouse,
  items: [line(index, 6), line(index + 5, 1, measureUnits[1]), line(index + 11, 2 + (index % 4))],
  return_items: index % 5 === 4 ? [line(index, 1)] : [],
})

/**
 * Oldest first, from 24 days ago to yesterday. Payments take the first eight and so depend on this
 * order; those with an odd index pay half of the total.
 */
const invoices = rows(
  "invoices",
  Array.from({ length: 24 }, (_, index) => ({
    ...priceDocument(document("INV", index, 24 - index)),
    type: "invoice",
    payment_type: "credit",
  })),
)

/**
 * Status and `cycle` both follow the index by fours, so the note about the credit limit is on the
 * rejected orders: 2, 6 and 10.
 */
const orders = rows(
  "orders",
  Array.from({ length: 14 }, (_, index) => ({
    ...priceDocument(document("PRO", index, 14 - index)),
    type: "proforma",
    status: turn(["approved", "pending", "rejected", "processing"], index),
    comment: index % 3 ? "" : "Deliver before noon",
    cycle: index % 4 === 2 ? { note: "Over the credit limit" } : undefined,
    sync_id: `30000000-0000-4000-8000-${String(index).padStart(12, "0")}`,
  })),
)

/** Half of the older invoices were paid, some of them in part. */
const payments = rows(
  "payments",
  invoices.slice(0, 8).map((invoice, index) => ({
    client_id: invoice.client_id,
    client_name: invoice.client_name,
    creator,
    amount: index % 2 ? Math.round(Number(invoice.total) / 2) : invoice.total,
    currency: "JOD",
    payment_type: "cash",
    paytime: dayOf(moment(index - 10)),
    time: moment(index - 10, 12),
    reference: "",
    serial_number: { formatted: `PAY-101-${index + 1}`, identifier: "101", count: index + 1 },
    LinkedTxn: {
      Txn_serial_number: invoice.serial_number,
      Txn_invoice_total: invoice.total,
      TxnType: "invoice",
    },
  })),
)

const banks = rows(
  "banks",
  ["First Trade Bank", "بنك النهر", "Harbour Bank"].map((name) => ({ name, country: "JO" })),
)

const returnReasons = rows("returnReasons", [
  { name: "Expired", local_name: "منتهي الصلاحية" },
  { name: "Damaged", local_name: "تالف" },
  { name: "Ordered by mistake", local_name: "طلب بالخطأ" },
])

/** The rows of a printed invoice. */
const invoicePrints = rows(
  "invoicePrints",
  [
    ["subtotal", "Subtotal", "المجموع الفرعي"],
    ["discount_amount", "Discount", "الخصم"],
    ["tax_amount", "Tax", "الضريبة"],
    ["total", "Total", "الإجمالي"],
  ].map(([key, name, local_name], position) => ({
    key,
    name,
    local_name,
    position,
    visibility: true,
    description: "",
  })),
)

/**
 * `transfers` and `carts` have no rows to begin with, but their keys make them part of the merged
 * `seeds`.
 */
export const salesSeeds = {
  invoices,
  orders,
  payments,
  banks,
  returnReasons,
  invoicePrints,
  transfers: [],
  /** The basket that a client has online, one for each type of document. */
  carts: [],
}
