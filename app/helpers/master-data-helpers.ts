import type { RecordOf, SchemaName, ValuesOf } from "../database/engine/types"
import { database, storeReceived, written } from "../database/records"

/*
 * What pulls bring of the sales side, and others only read. Each class stores a pulled list: what it doesn't mention stays.
 * None holds state: make one where you need it.
 */

type Received<Name extends SchemaName> = readonly ValuesOf<Name>[]

/** What a representative may order, by the lists that he was given. */
export class MslSalesProductHelper {
  addOrUpdateMslSalesProducts(products: Received<"MslSale">) {
    return storeReceived("MslSale", products)
  }
}

export class SalesMeasureUnitsHelper {
  createOrUpdateSalesMeasureUnits(units: Received<"SalesMeasureUnit">) {
    return storeReceived("SalesMeasureUnit", units)
  }
}

export class SalesTaxesHelper {
  createOrUpdateSalesTaxes(taxes: Received<"SalesTax">) {
    return storeReceived("SalesTax", taxes)
  }
}

export class PriceListHelper {
  createOrUpdatePricesList(priceLists: Received<"PriceList">) {
    return storeReceived("PriceList", priceLists)
  }
}

export class PriceListItemsHelper {
  createOrUpdatePricesListItems(items: Received<"PricesListItem">) {
    return storeReceived("PricesListItem", items)
  }
}

export class WareHouseHelper {
  /** The main warehouses, from which a van is loaded. The van itself is one of its own. */
  static async getWareHouses() {
    return database().list("WareHouse", "rep_id == '' AND disabled != true SORT(name ASC)").slice()
  }

  createOrUpdateWareHouses(wareHouses: Received<"WareHouse">) {
    return storeReceived("WareHouse", wareHouses)
  }

  createOrUpdateWareHouse(wareHouse: ValuesOf<"WareHouse">) {
    return this.createOrUpdateWareHouses([wareHouse])
  }
}

/** Why a client gives goods back. */
export class ReturnReasonHelper {
  static async getReturnReasonsFromRealm(): Promise<RecordOf<"ReturnReason">[]> {
    return database().list("ReturnReason", "disabled != true").slice()
  }

  createOrUpdateReturnReasons(reasons: Received<"ReturnReason">) {
    return storeReceived("ReturnReason", reasons)
  }
}

const pulledTables = [
  ...["MslSale", "MslSales", "SalesMeasureUnit", "SalesMeasureUnits", "SalesTax", "SalesTaxes"],
  ...["PriceList", "PricesList", "PricesListItem", "PricesListItems", "CreatedBy"],
  ...["SalesInventory", "SalesInventorys", "WareHouse", "WareHouses"],
] as const

/** The records of the pulls, with the mark up to which each kind was pulled. */
const salesMarks = [
  "mslProducts_last_updated",
  "measureunits_last_updated",
  "taxes_last_updated",
  "pricelists_last_updated",
  "pricelistItems_last_updated",
  "inventories_last_updated",
  "warehouses_last_updated",
] as const

/** Forgets what the next pull brings again, all of it: baskets, plans and the numbers of documents stay. */
export const forgetMasterData = () =>
  written((db) => {
    for (const schemaName of pulledTables) db.deleteAll(schemaName)
    const marks = Object.fromEntries(salesMarks.map((mark) => [mark, "0"]))
    db.updateAll("User", marks)
  })
