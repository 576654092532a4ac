import type { SchemaName } from "../../database/engine/types"
import { database } from "../../database/records"
import { keyOf } from "../../database/records/collection"
import { UserHelper } from "../../helpers/user-helper"
import type { Api } from "../../services/api"
import { signedInPhone, startTestOffice } from "../../services/api/testing"
import { Environment } from "../environment"
import { createRootStore, type RootStore } from "../root-store/root-store"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

const wrongValues = [null, undefined, {}, { wrong: { kind: [] } }, [null], 7, "text", true]

/** Copies of the value with one thing wrong in each. Of a list, only the first item is changed. */
const spoiled = (value: unknown): unknown[] => {
  if (typeof value !== "object" || value === null) return wrongValues
  const inside = Object.entries(value)
    .slice(0, Array.isArray(value) ? 1 : undefined)
    .flatMap(([name, part]) =>
      spoiled(part).map((wrong) =>
        Array.isArray(value) ? [wrong, ...value.slice(1)] : { ...value, [name]: wrong },
      ),
    )
  return [...wrongValues, ...inside]
}

/** The back office, but each list begins with records that have something wrong in them. */
const spoiling = (api: Api): Api => {
  const request: Api["transportClient"]["request"] = async (asked) => {
    const answer = await api.transportClient.request(asked)
    const body = Object(answer.data)
    if (!Array.isArray(body.data) || body.data.length === 0) return answer
    const [{ _id }] = body.data
    const bad = spoiled(body.data[0]).map((record, index) =>
      Object(record)._id === _id ? { ...Object(record), _id: `bad ${index}` } : record,
    )
    return { ...answer, data: { ...body, data: [...bad, ...body.data] } }
  }
  return Object.create(api, { transportClient: { value: { request } } })
}

type Pull = (stores: RootStore) => Promise<unknown>
const pulls: Partial<Record<SchemaName, Pull>> = {
  Client: ({ setupStore }) => setupStore.getAllClients(),
  Tag: ({ synchronizationStore }) => synchronizationStore.getAndSaveTags(),
  Speciality: ({ synchronizationStore }) => synchronizationStore.getAndSaveSpecialities(),
  Product: ({ productsStore }) => productsStore.getAndSaveProducts(false),
  ProductVariant: ({ productsStore }) => productsStore.getAndSaveProducts(false),
  MslSale: ({ salesStore }) => salesStore.getAndUpdateAllMslSalesProducts(),
  SalesMeasureUnit: ({ salesStore }) => salesStore.getAndUpdateAllSalesMeasureUnit(),
  SalesTax: ({ salesStore }) => salesStore.getAndUpdateAllSalesTaxes(),
  PriceList: ({ salesStore }) => salesStore.getAndUpdateAllPricesList(),
  PricesListItem: ({ salesStore }) => salesStore.getAndUpdateAllPricesListItems(),
  SalesInventory: ({ salesStore }) => salesStore.getAndUpdateAllVurodEziInventory(),
  WareHouse: ({ salesStore }) => salesStore.getAndUpdateAllMainWareHouses(),
  ReturnReason: ({ salesStore }) => salesStore.getAndSaveReturnReasons(),
  CustomInvoice: ({ salesStore }) => salesStore.getAndSaveCustomInvoice(),
  Form: ({ formStore }) => formStore.refreshForms(),
  RetailExecution: ({ retailExecutionStore }) => retailExecutionStore.syncRetailExecution(),
  Sources: ({ retailExecutionStore }) => retailExecutionStore.syncRetailExecution(),
  ItemStatusType: ({ productSelectionStore }) => productSelectionStore.getAndSaveItemStatusTypes(),
  VisitFeedback: ({ visitStore }) => visitStore.getVisitFeedback(),
  Reminder: ({ reminderStore }) => reminderStore.getClientReminders(true),
  Asset: ({ serviceStore }) => serviceStore.getAndSaveAssets(),
  AssetType: ({ serviceStore }) => serviceStore.getAndSaveAssetTypes(),
  AssetUnit: ({ serviceStore }) => serviceStore.getAndSaveAssetUnits(),
  ClientLocation: ({ serviceStore }) => serviceStore.getAndSaveClientLocations(),
  ClientContact: ({ serviceStore }) => serviceStore.getAndSaveClientContacts(),
  CustomField: ({ serviceStore }) => serviceStore.getAndSaveCustomFields(),
  WorkOrderCategory: ({ serviceStore }) => serviceStore.getAndSaveWorkOrderCategories(),
  WorkOrder: ({ serviceStore }) => serviceStore.getAndSaveWorkOrders(),
  WorkRequest: ({ serviceStore }) => serviceStore.getAndSaveWorkOrderRequests(),
  CommentThread: ({ serviceStore }) => serviceStore.getAndSaveCommentThreads(),
}

test.each(Object.entries(pulls) as [SchemaName, Pull][])(
  "values of the wrong kind in one %s keep no other away",
  async (schemaName, pull) => {
    const brought = async (isSpoiled: boolean) => {
      const { api } = await signedInPhone("wrong")
      const modules = ["Basic", "Sales", "Pre Sales", "CMMS", "Retail Execution"]
      await new UserHelper().addOrUpdateUserData({ modules })
      await createRootStore(new Environment(api)).representativeStore.getCurrentData()
      const stores = createRootStore(new Environment(isSpoiled ? spoiling(api) : api))
      await stores.representativeStore.getCurrentData()
      await pull(stores)
      // The phone gives sources their `_id`, so compare the back office's id.
      const key = schemaName === "Sources" ? "source_id" : (keyOf(schemaName) ?? "")
      return database()
        .list(schemaName)
        .map((record) => Reflect.get(record, key))
    }
    const good = await brought(false)
    expect(good).not.toHaveLength(0)
    expect(await brought(true)).toEqual(expect.arrayContaining(good))
  },
)
