/** What is searched for among many records, beyond their keys. Each index makes writing a little slower. */
export const indexes: Readonly<Record<string, readonly string[]>> = {
  MslSale: ["product_id"],
  PricesListItem: ["pricelist_id"],
  SalesInventory: ["product_id"],
  UnSynced: ["time"],
  UnsyncedMedia: ["module_media_id"],
}
