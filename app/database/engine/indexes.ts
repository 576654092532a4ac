/**
 * What is looked up among many records, beyond their keys: the fields that are compared, then those that give the
 * order. Each index makes writing a little slower.
 */
export const indexes: Readonly<Record<string, readonly (readonly string[])[]>> = {
  Client: [["disabled", "distance"]],
  MslSale: [["product_id"]],
  PricesListItem: [["pricelist_id"]],
  SalesInventory: [["product_id"]],
  UnSynced: [["time"]],
  UnsyncedMedia: [["module_media_id"]],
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
