/**
 * Indexes for large tables, beside those of the keys. Each one makes writing a little slower. Never begin one
 * with a field that has the same value in nearly all records: SQLite would use it, and gain nothing.
 */
export const indexes: Readonly<Record<string, readonly (readonly string[])[]>> = {
  Asset: [["barcode"]],
  AssetUnit: [["asset"]],
  Client: [["distance"], ["updated_at", "disabled"]],
  CommentThread: [["document_id", "time"]],
  MslSale: [["product_id", "disabled"]],
  PricesListItem: [["pricelist_id"], ["product_id", "pricelist_id"]],
  Product: [["barcode"], ["category"]],
  ProductVariant: [["product"]],
  SalesInventory: [["product_id", "disabled"]],
  Sources: [["template_id"]],
  UnSynced: [["time"]],
  UnsyncedMedia: [["module_media_id"]],
  WorkOrder: [["status"]],
}

/** The fields that are searched while the user types. A search looks in all of them, or only in the first. */
export const searchedTexts: Readonly<Record<string, readonly string[]>> = {
  Client: [
    "name",
    "cell_phone",
    "phone",
    "client_code",
    "formatted_address",
    "email",
    "comment",
    "city",
    "state",
    "tax_number",
    "contact_name",
  ],
}

export const isSearched = (table: { name: string }, fields: readonly { name: string }[]) =>
  fields.some(({ name }) => searchedTexts[table.name]?.includes(name))
