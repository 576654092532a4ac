import type { RecordOf, SchemaName, ValuesOf } from "../database/engine/types"
import { database, storeReceived, written } from "../database/records"

/*
 * The master data of the sales side, which only pulls change. Each class stores a pulled list; records that
 * aren't in it stay. None holds state: make one where you need it.
 */

type Received<Name extends SchemaName> = readonly ValuesOf<Name>[]

/** The products that a representative may order, from the must-stock lists assigned to the representative. */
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
  /** The main warehouses, from which vans are loaded. A van is a warehouse with a representative's id. */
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

/** The reasons for which a client can return goods. */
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

/** The marks of the pulls that fill these tables. */
const salesMarks = [
  "mslProducts_last_updated",
  "measureunits_last_updated",
  "taxes_last_updated",
  "pricelists_last_updated",
  "pricelistItems_last_updated",
  "inventories_last_updated",
  "warehouses_last_updated",
] as const

/** Deletes what the next pull brings again. Baskets, plans and the counters of documents stay. */
export const forgetMasterData = () =>
  written((db) => {
    for (const schemaName of pulledTables) db.deleteAll(schemaName)
    const marks = Object.fromEntries(salesMarks.map((mark) => [mark, "0"]))
    db.updateAll("User", marks)
  })
