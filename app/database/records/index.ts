import dayjs from "dayjs"
import type { Database, ValuesOf } from "../engine/types"
import { recordIds } from "../record-ids"
import { listClass } from "./list-class"
import { storedPermissions } from "./permissions"
import { type GivenTo, saveReceived } from "./received"
import { recordClass } from "./record-class"

export { ClientCollection } from "./client"
export { Collection, database, written } from "./collection"
export { storedPermissions } from "./permissions"
export { saveReceived, storeReceived } from "./received"
export { SyncCollection, syncedDatabase } from "./sync-collection"
export { pullMarks, UserCollection } from "./user"

// Accounts and settings
export class AdminCollection extends recordClass("Admin", { only: recordIds.CURRENT_ADMIN_ID }) {}
export class PreferencesCollection extends recordClass("Preferences", { only: recordIds.PREFERENCES_ID }) {}
export class SettingsCollection extends recordClass("Settings", { only: recordIds.SETTING_APP }) {}

type GivenRep = Omit<GivenTo<"RepAdmin">, "permissions" | "settings"> & {
  readonly permissions?: Parameters<typeof storedPermissions>[1] | null
  readonly settings?: ValuesOf<"UserSettings"> | null
}

export class RepAdminCollection extends recordClass("RepAdmin") {
  /** Lists of representatives identify them by `id`. */
  id = this._id

  constructor({ permissions, settings, ...rep }: GivenRep) {
    // Received permissions and settings always carry the key of the signed-in representative's records. With
    // the representative's own id as key, they don't overwrite each other.
    const _id = rep._id ?? ""
    super({
      ...rep,
      permissions: permissions && storedPermissions(_id, permissions),
      settings: settings && (Object.keys(settings).length > 0 ? { ...settings, _id } : null),
    })
  }
}

// Clients, visits and plans
export class TagCollection extends recordClass("Tag") {
  getObject() {
    return this._getForRealm()
  }
}
export class SpecialityCollection extends recordClass("Speciality") {}
export class JobCategoryCollection extends recordClass("JobCategory") {}
export class JobCollection extends recordClass("Job") {}
export class FormCollection extends recordClass("Form") {}
export class TripsCollection extends recordClass("Trips") {}

/** The plan of the day, made from its routes. */
export class PlansCollection extends recordClass("Plans", { only: "PLANS" }) {
  constructor(list?: ValuesOf<"Plans">["list"]) {
    super(list && { list, day: dayjs().format("YYYY-MM-DD") })
  }

  save(db: Database) {
    saveReceived(db, "Plans", [this._getForRealm()])
    // No plan links the routes and trips of the former plan any more.
    const routes = this.list.map(({ id }) => id)
    const trips = this.list.flatMap(({ plan }) => plan.map(({ _id }) => _id))
    db.deleteAll("List", "NOT id IN $0", routes)
    db.deleteAll("Trips", "NOT _id IN $0", trips)
  }
}

// The phone's own state and the queue
export class OthersCollection extends recordClass("Others", { only: "others" }) {}
export class UnSyncedCollection extends recordClass("UnSynced") {}
export class UnsyncedMediaCollection extends recordClass("UnsyncedMedia") {}

// Products and sales
export class ProductCollection extends recordClass("Product") {}
export class ProductVariantCollection extends recordClass("ProductVariant") {}
export class ProductCategoryCollection extends recordClass("ProductCategory") {}
export class ProductSubCategoryCollection extends recordClass("ProductSubCategory") {}
export class MediaCollection extends recordClass("MediaMeta") {}
export class MslSale extends recordClass("MslSale") {}
export class SalesInventory extends recordClass("SalesInventory") {}
export class SalesMeasureUnit extends recordClass("SalesMeasureUnit") {}
export class SalesTax extends recordClass("SalesTax") {}
export class SalesCartCollection extends recordClass("SalesCart") {}
export class CustomInvoiceCollection extends recordClass("CustomInvoice") {}

export class ProductsCollection extends listClass("Products", "Product") {}
export class MslSales extends listClass("MslSales", "MslSale") {}
export class SalesMeasureUnits extends listClass("SalesMeasureUnits", "SalesMeasureUnit") {}
export class SalesTaxes extends listClass("SalesTaxes", "SalesTax") {}
export class SalesInventorys extends listClass("SalesInventorys", "SalesInventory") {}
export class WareHouses extends listClass("WareHouses", "WareHouse") {}
export class PricesList extends listClass("PricesList", "PriceList") {
  async get() {
    return { prices: { prices: await this.storedItems() } }
  }
}
export class PriceListItems extends listClass("PricesListItems", "PricesListItem") {
  async get() {
    return { priceListItems: await this.storedItems() }
  }
}

// Audits
export class SavedAvailabilityMslCollection extends recordClass("SavedAvailabilityMsl") {}
export class SavedAvailabilityMslProductsCollection extends recordClass("SavedAvailabilityMslProduct") {}
export class ProductInventoryCollection extends recordClass("ProductInventory") {}
export class ProductsInventoryCollection extends recordClass("ProductsInventory") {}
export class AuditCollection extends recordClass("Audit") {}

export class PlanoGramCollecttion extends recordClass("PlanoGram") {
  /** A planogram without a stored record has no photos yet: that is no failure. */
  async get() {
    return super.get().catch((error) => {
      if (error) throw error
      this.planoGramImages = []
      return this
    })
  }
}

// Retail execution. Each pull replaces the templates: `parts` are the records that are deleted with them.
export class RetailExecutionCollection extends recordClass("RetailExecution", {
  parts: ["Entries", "Field", "SourcesList"],
}) {}
export class RetailExecutionsSourceCollection extends recordClass("Sources", {
  parts: ["Preset", "PreviousResult"],
}) {
  deleteRetailGroupSchema(schemaName: "Groups") {
    return this._deleteSchema(schemaName)
  }
}
export class RetailExecutionsCollection extends recordClass("RetailExecutions", {
  only: "RETAIL_EXECUTIONS",
}) {
  constructor(retailExecutions?: GivenTo<"RetailExecutions">["retailExecutions"]) {
    super({ retailExecutions })
  }
}

// Maintenance
export class AssetCollection extends recordClass("Asset") {}
export class AssetTypeCollection extends recordClass("AssetType") {}
export class AssetUnitCollection extends recordClass("AssetUnit") {}
export class ClientLocationCollection extends recordClass("ClientLocation") {}
export class ClientContactCollection extends recordClass("ClientContact") {}
export class WorkOrderCollection extends recordClass("WorkOrder", {
  filled: { priority_human: "none", priority: 1 },
}) {}
export class WorkOrderCategoryCollection extends recordClass("WorkOrderCategory") {}
export class WorkRequestCollection extends recordClass("WorkRequest", {
  filled: { priority_human: "none" },
}) {}
export class CommentThreadCollection extends recordClass("CommentThread") {}
export class CustomFieldCollection extends recordClass("CustomField") {}
