import type { Instance } from "mobx-state-tree"
import { ServiceHelper } from "../../helpers/service-helper"
import type { LocalQuery } from "../../utils/local-query"
import { calendarOf } from "./calendar"
import { findWorkOrder } from "./fetched-order"
import type { ServiceState } from "./state"

const inUse = "disabled = false"

export type Offer = { readonly _id: string; readonly name: string; readonly local_name?: string | null }

const isAsking = (query: LocalQuery) => (typeof query === "string" ? query : query[0]).trim() !== ""

/** What the phone itself knows. */
export const reads = (self: Instance<typeof ServiceState>) => {
  const service = new ServiceHelper()

  /** A list that answers questions, and can answer its last one again. Before the first one it holds what is in use. */
  const answering = <Found>(
    find: (...query: LocalQuery[]) => Promise<Found>,
    show: (found: Found) => void,
  ) => {
    let question: readonly LocalQuery[] = [inUse]
    const again = async () => show(await find(...question))
    const read = (...query: LocalQuery[]) => {
      question = query
      return self.following(again)
    }
    return { read, again }
  }

  /** During a visit only its client's orders, and with a filter only what the back office has found for it. */
  const findWorkOrders = async (...query: LocalQuery[]) => {
    const { visitClient } = self.rootStore.visitStore.currentVisitData
    const isAnythingAsked = query.some(isAsking)
    const rules: LocalQuery[] =
      isAnythingAsked && visitClient?.id ? [["client._id = $0", visitClient.id]] : []
    if (self.isAppliedFilters()) {
      if (self.workOrderIds.length === 0) return []
      rules.push(["_id IN $0", self.workOrderIds])
      const [order] = self.workOrdersFilters.sortBy ?? []
      if (order) rules.push(`SORT(${order.field} ${order.type})`)
    } else if (isAnythingAsked) rules.push(["start_date < $0", Date.now()])
    return service.getWorkOrdersFromRealm(...query, ...rules)
  }

  /** Open details follow their list. Without an answer they stay as they were. */
  const refreshOpen = {
    async workOrders() {
      const { _id } = self.selectedWorkOrder
      const order = _id && (await findWorkOrder(self.environment.api, _id).catch(() => undefined))
      if (order && self.selectedWorkOrder._id === _id) self.addOrUpdateSelectedWorkOrder(order)
    },
    async workRequests() {
      const { _id } = self.selectedWorkRequest
      const stored = _id && (await service.getWorkRequestById(_id).catch(() => undefined))
      if (stored && self.selectedWorkRequest._id === _id) self.updateSelectedWorkRequest(stored)
    },
  }

  const lists = {
    assets: answering(service.getAssetsFromRealm, self.updateAssets),
    assetTypes: answering(service.getAssetTypesFromRealm, self.updateAssetTypes),
    assetUnits: answering(service.getAssetUnitsFromRealm, self.updateAssetUnits),
    clientLocations: answering(service.getClientLocationsFromRealm, self.updateClientLocations),
    clientContacts: answering(service.getClientContactsFromRealm, self.updateClientContacts),
    workOrders: answering(findWorkOrders, self.updateWorkOrders),
    workRequests: answering(service.getWorkRequestsFromRealm, self.updateWorkRequests),
    workOrderCategories: answering(service.getWorkOrderCategoriesFromRealm, self.updateWorkOrderCategories),
  }

  const offers = {
    assets: service.getAssetsFromRealm,
    asset_units: service.getAssetUnitsFromRealm,
    client_location: service.getClientLocationsFromRealm,
    workorder_categories: service.getWorkOrderCategoriesFromRealm,
  }

  return {
    /** What a picker offers: all that is in use, unless a query says more. The lists of the screens stay as they are. */
    findOffers: (kind: keyof typeof offers, ...query: LocalQuery[]): Promise<Offer[]> =>
      offers[kind](inUse, ...query),

    getAssets: lists.assets.read,
    getAssetUnits: lists.assetUnits.read,
    getClientLocations: lists.clientLocations.read,
    getWorkOrderRequests: lists.workRequests.read,
    getWorkOrderCategories: lists.workOrderCategories.read,

    /** After a change of its records, a list shows what was last asked of it. */
    async showAgain(list: keyof typeof lists) {
      await lists[list].again()
      if (list in refreshOpen) await refreshOpen[list as keyof typeof refreshOpen]()
    },

    getCustomFields: (module: string) =>
      self.following(async () => self.updateCustomFields(await service.getCustomFieldsFromRealm(module))),

    async getAllAssets() {
      await lists.assets.read(inUse)
      await lists.assetTypes.read()
      await lists.assetUnits.read(inUse)
    },

    async getLocationsAndContacts() {
      await lists.clientLocations.read()
      await lists.clientContacts.read()
    },

    async getCommentThreadsByDocumentId(_id: string) {
      try {
        await self.following(async () => {
          const ofDocument = ["document_id = $0 SORT(time DESC)", _id] as const
          self.updateCommentThreads(await service.getCommentThreads(ofDocument))
        })
      } catch (error) {
        self.updateCommentThreads([])
        throw error
      }
      self.updateCounterUI()
    },

    getWorkOrders: lists.workOrders.read,

    /** For orders with a due date. */
    getWorkOrdersByGroupByDay: (...query: LocalQuery[]) =>
      self.following(async () => {
        const { groups, marks } = calendarOf(await findWorkOrders(...query))
        self.updateWorkOrdersMarkedDates(marks)
        self.updateGroupByWorkOrder(groups)
      }),
  }
}
