/**
 * What is looked up or sorted by among many records, beyond their keys. Each index makes writing a little slower. Never
 * begin one with a field that nearly all records have in common: it would be taken for a short cut, and isn't one.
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

/** Fields in which a person searches while typing: any of them may hold the text, or the first alone. */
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

/** Whether people search in one of these fields. */
export const isSearched = (table: { name: string }, fields: readonly { name: string }[]) =>
  fields.some(({ name }) => searchedTexts[table.name]?.includes(name))
