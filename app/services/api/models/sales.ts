import type { ValuesOf } from "../../../database/engine/types"
import { receivedDate } from "../../../utils/received-date"
import { imageAddress, type ReceivedMedia } from "./media"
import { each, field, linkedRecords, model, orElse, received, stored, unfilled } from "./response-model"

// Money is a whole number of thousandths of the currency unit, here and everywhere.

// Products without a place of their own come last.
const position = received(orElse("position", 9999))

export class ProductVariant extends model({
  ...stored("ProductVariant"),
  position,
  local_name: received(orElse("local_name", "")),
  default: received(orElse("default", false)),
  disabled: received(orElse("disabled", false)),
}) {}

type ReceivedProduct = {
  active: boolean
  disabled?: boolean | null
  cover_photo?: ReceivedMedia | null
  product_img?: string | null
  variants?: object[] | null
  measureunit_family?: { measureunits: string[] } | null
}
export class Product extends model({
  ...stored("Product"),
  position,
  // A pull of changes also brings deleted products, which a pull of everything leaves out.
  active: received(({ active, disabled }: ReceivedProduct) => active && !disabled),
  local_name: received(orElse("local_name", "")),
  sv_measureUnit: received(orElse("sv_measureUnit", "")),
  frozen_pre_sales: received(orElse("frozen_pre_sales", false)),
  frozen_sales: received(orElse("frozen_sales", false)),
  product_img: received(
    (product: ReceivedProduct) => imageAddress(product.cover_photo, product.product_img) ?? null,
  ),
  sub_category: received<ValuesOf<"ProductSubCategory">[]>(orElse("sub_category", () => [])),
  variants: received<ProductVariant[]>(({ variants }: ReceivedProduct) =>
    linkedRecords(variants).map((variant) => ProductVariant.from(variant)),
  ),
  measureunit_family: received<string[]>(
    ({ measureunit_family: family }: ReceivedProduct) => family?.measureunits ?? [],
  ),
}) {}

export class MslSalesProduct extends model(stored("MslSale")) {}
export class Tax extends model(stored("SalesTax")) {}
export class PriceList extends model(stored("PriceList")) {}
export class MeasureUnit extends model({
  ...stored("SalesMeasureUnit"),
  company_namespace: received<string[]>(),
}) {}

/** The time of a change as milliseconds in text, which is how the marks of the pulls are compared. */
const changedAt = (key: string) =>
  received<string>((record: Readonly<Record<string, string | undefined>>) => {
    const time = record[key]
    return `${(receivedDate(time) ?? new Date()).getTime()}`
  })

export class PriceListItem extends model({
  ...stored("PricesListItem"),
  updatedAt: changedAt("updatedAt"),
}) {}

/** How much of a variant a warehouse holds. The variant's id is the key of the record. */
export class SalesInventory extends model({
  ...each(received<string>(), "variant_id", "variant_name", "product_id", "product_name"),
  ...each(received<string>(), "warehouse_id", "warehouse_name", "product_sku", "variant_sku"),
  _id: received<string>("variant_id"),
  listed_price: received<number>(({ listed_price }: { listed_price: number | string }) =>
    Number(listed_price),
  ),
  qty: received<number>(),
  product_local_name: field("", orElse("product_local_name", "")),
  variant_local_name: field("", orElse("variant_local_name", "")),
  UpdatedAt: changedAt("UpdatedAt"),
  disabled: received(orElse("disabled", false)),
}) {
  /** For the search for stock on the screen, which shows the line as it was received. */
  static fromQuery(line: object) {
    return SalesInventory.from(line, {
      listed_price: "listed_price",
      product_local_name: unfilled,
      variant_local_name: unfilled,
      disabled: "disabled",
    })
  }
}

export class WareHouse extends model(stored("WareHouse")) {
  /** A warehouse with a `rep_id` counts as a van: a main one with a received value would be hidden. */
  static fromMain(warehouse: object) {
    return WareHouse.from(warehouse, { rep_id: () => "" })
  }
}

/**
 * The number of the last document of each kind. A kind that the back office leaves out has no value here: it counts
 * from 0 where it is used.
 */
export class Serials extends model({
  frm_count: field<number | undefined>(0, "formResult"),
  ...each(
    field<number | undefined>(0),
    "payment",
    "transfer",
    "proforma",
    "returns",
    "invoice",
    "settlement",
  ),
}) {}

export type SerialNumber = { formatted: string; identifier?: string | number; count?: number }
type Names = { _id?: string; name?: string; local_name?: string }

/** A line of a document. The phone reads these fields and sends the others back as they came. */
export type DocumentLine = {
  _id: string
  qty: number
  base_unit_qty: number
  returned_base_unit_qty?: number
  measureunit: ValuesOf<"SalesMeasureUnit">
  variant: {
    product_id: Names | string
    variant_id: Names | string
    product_name?: string
    product_local_name?: string
    variant_name?: string
    variant_local_name?: string
    gross_value?: number
  }
  price: number
  discounted_price: number
  tax: ValuesOf<"SalesTax">
  tax_total: number
  line_total: number
  lineTotalAfterDeduction?: number
}

export class FullInvoice extends model({
  ...each(received<string>(), "_id", "client_id", "client_name", "currency", "status", "payment_type"),
  ...each(received<string>(), "issue_date", "due_date", "createdAt", "updatedAt"),
  ...each(received<string | undefined>(), "delivery_date", "origin_warehouse", "external_serial_number"),
  ...each(received<string | undefined>(), "qr_code_tlv", "total_word", "total_local_word"),
  serial_number: received<SerialNumber>(),
  creator: received<ValuesOf<"Creator">>(),
  company_namespace: received<string[]>(),
  version: received<number>(),
  latest: received<boolean>(),
  items: received<DocumentLine[]>(orElse("items", () => [])),
  return_items: received<DocumentLine[]>(orElse("return_items", () => [])),
  promotions: received<unknown[]>(),
  priceLists: received<ValuesOf<"PricesListItem">[]>(),
  /** What was paid, with the balance that is left to pay. */
  paymentsData: received<{ balance?: number } | null | undefined>(),
  ...each(received<number>(), "subtotal", "discount_amount", "taxable_subtotal", "tax_amount", "total"),
  ...each(received<number>(), "pre_subtotal", "pre_discount_amount", "pre_taxable_subtotal"),
  ...each(received<number>(), "pre_tax_amount", "pre_total"),
  ...each(received<number>(), "return_subtotal", "return_discount_amount", "return_taxable_subtotal"),
  ...each(received<number>(), "return_tax_amount", "return_total"),
  ...each(received<number>(), "totalDeductedTax", "totalDeductionBeforeTax", "totalDeduction"),
  ...each(received<number>(), "totalAfterDeduction", "net_total"),
}) {}

/** A sales order, as the list of orders shows it. */
export class Proforma extends model({
  ...each(received<string>(), "createdAt", "status", "sync_id", "client_name"),
  company_namespace: received<string[]>(),
  serial_number: received<SerialNumber>(),
  items: received<DocumentLine[]>(),
  ...each(received<number>(), "subtotal", "discount_amount", "taxable_subtotal", "tax_amount", "total"),
  comment: received<string | undefined>(),
  /** The approval, whose note tells why an order was refused. */
  cycle: received<{ note?: string } | undefined>(),
}) {}

/** A load of the van, or an unload. */
export class Transfer extends model({
  ...stored("Transfer"),
  serial_number: received<SerialNumber>(),
  time: received<number>(),
  variants: received<(ValuesOf<"Variants"> & { product_name?: string; variant_name?: string })[]>(),
}) {}

export class ClientPaymentBalance extends model({
  ...each(received<string>(), "client_id", "client_name"),
  ...each(received<number>(), "total_balance", "total_return", "total_invoice", "total_payment"),
  ...each(received<number>(), "total_invoice_exceeding_grace", "invoice_balance_limit"),
}) {}

export class BankList extends model(
  each(received<string>(), "_id", "country", "name", "createdAt", "updatedAt"),
) {}

/** One field of the company's own invoice layout. */
export class CustomInvoiceModel extends model({
  ...stored("CustomInvoice"),
  local_name: received(orElse("local_name", "")),
  visibility: received(orElse("visibility", false)),
}) {}
