import { compareStructural } from "mobx"
import type { Instance } from "mobx-state-tree"
import type { Database } from "../../database/engine/types"
import { changesShown } from "../../database/followed"
import { database, written } from "../../database/records"
import { ClientHelper } from "../../helpers/client-helper"
import { clientsInOrders, openOrders, toDo } from "../../helpers/open-orders"
import { PreferencesHelper } from "../../helpers/preferences-helper"
import { isMaintenanceComplete, type PullMark, readPullMark, writePullMark } from "../../helpers/pull-marks"
import { ServiceHelper } from "../../helpers/service-helper"
import { UserHelper } from "../../helpers/user-helper"
import { translate } from "../../i18n"
import type { Api } from "../../services/api"
import { takenStatuses } from "../../services/offline/request-types"
import { changedSince, pull } from "../../services/pulls/pull"
import { sleep } from "../../utils/device"
import { readableFailure, reporting } from "../../utils/failures"
import type { LoginStep } from "../auth-store/progress"
import { isText, referenceBringer } from "./references"
import type { ServiceState } from "./state"
import { initFilter, seenKeysOf, type WorkOrderFilter } from "./work-orders"

type State = Instance<typeof ServiceState>
type Whole =
  | "Asset"
  | "AssetType"
  | "AssetUnit"
  | "ClientContact"
  | "ClientLocation"
  | "CustomField"
  | "WorkOrder"
  | "WorkOrderCategory"

/**
 * For a pull of everything that begins now: what doesn't come has been switched off, or is no more. What another pull brings
 * meanwhile stays.
 */
const disableOthers = (schemaName: Whole) => {
  const known = database()
    .select(schemaName, ["_id"], "disabled != true")
    .map(({ _id }) => _id)
  return (db: Database, received: readonly string[]) =>
    db.updateAll(schemaName, { disabled: true }, "_id IN $0 AND NOT _id IN $1", known, received)
}

/**
 * Whether a comment that was made here has come back, under the id that the back office has given it. One on a colleague's
 * order never does, and stays.
 */
const hasReturned = (db: Database, _id: string) => {
  const own = db.get("CommentThread", _id)
  const twin = 'document_id = $0 AND content = $1 AND time >= $2 AND NOT _id CONTAINS "-"'
  // The back office's clock may be another one.
  return own && db.list("CommentThread", twin, own.document_id, own.content, own.time - 3_600_000).length > 0
}

/**
 * For orders that come on a slow network, or wait here for what was said of others: a status that one has been given since the
 * back office was asked stays.
 */
const withLaterStatus =
  (askedAt: number) =>
  <Order extends { readonly _id: string }>(order: Order): Order => {
    const { status, time = 0 } = takenStatuses.get(order._id) ?? {}
    return time >= askedAt ? { ...order, status } : order
  }

/** Whether a filter leaves out any work order. */
const narrows = (filter: WorkOrderFilter) =>
  Object.keys(filter).length > 0 && !compareStructural(filter, initFilter)

/** Brings to the phone what the back office knows. */
export const pulls = (self: State) => {
  const service = new ServiceHelper()
  const progress = (total: number, received: number) => self.rootStore.authStore.updateUi(total, received)

  /** The kinds of which all records have come since the last sign-in began, or the application started. */
  const complete = new Set<Whole>()
  let isRefreshingAll = false

  /** Pulls all records of a kind that are in use, and disables the others. */
  const bringAll = async <Name extends string, Received extends object>(
    list: Name,
    schemaName: Whole,
    fetch: (api: Api) => Promise<{ readonly [Key in Name]: readonly Received[] }>,
    store: (records: readonly Received[]) => Promise<unknown>,
  ): Promise<boolean> => {
    // At a sign-in and in a refresh of all they come in their order, and what they name is there.
    const isAlone = !isRefreshingAll && database().list(schemaName).length > 0
    const storeNaming = isAlone ? named.storing() : undefined
    const disable = disableOthers(schemaName)
    const isComplete = await pull(self.environment.api, {
      fetch,
      store: (answer) => (storeNaming ? storeNaming(answer[list], store) : store(answer[list])),
      finish(db, received) {
        disable(db, received)
        if (schemaName === "Asset") writePullMark(db, "assets_last_updated", `${Date.now()}`)
      },
    })
    if (isComplete) complete.add(schemaName)
    return isComplete
  }

  const whole = {
    getAndSaveAssets: () =>
      bringAll("assets", "Asset", (api) => api.fetchAssets(progress), service.updateAssets),
    getAndSaveAssetTypes: () =>
      bringAll("assetTypes", "AssetType", (api) => api.fetchAssetTypes(progress), service.updateAssetTypes),
    getAndSaveAssetUnits: () =>
      bringAll("assetUnits", "AssetUnit", (api) => api.fetchAssetUnits(progress), service.updateAssetUnits),
    getAndSaveClientLocations: () =>
      bringAll(
        "clientLocations",
        "ClientLocation",
        (api) => api.fetchClientLocations(progress),
        service.updateClientLocations,
      ),
    getAndSaveClientContacts: () =>
      bringAll(
        "clientContacts",
        "ClientContact",
        (api) => api.fetchClientContacts(progress),
        service.updateClientContacts,
      ),
    getAndSaveWorkOrderCategories: () =>
      bringAll(
        "workOrderCategories",
        "WorkOrderCategory",
        (api) => api.fetchWorkOrderCategories({}, progress),
        service.updateWorkOrderCategories,
      ),
  }
  const named = referenceBringer({
    AssetType: whole.getAndSaveAssetTypes,
    ClientContact: whole.getAndSaveClientContacts,
    ClientLocation: whole.getAndSaveClientLocations,
    Asset: whole.getAndSaveAssets,
    AssetUnit: whole.getAndSaveAssetUnits,
    WorkOrderCategory: whole.getAndSaveWorkOrderCategories,
  })
  /**
   * The machines, places and people that pulled work is about. At a sign-in they have just come. Otherwise the pull's mark stays
   * until they are there, and where the sign-in couldn't have them, until the next start brings everything once more.
   */
  const subjectsOf = (mark: PullMark, again: () => Promise<unknown>) => {
    const isFirst = readPullMark(mark) === "0" && complete.size === Object.keys(whole).length
    const isUnfinished = () => !isFirst && !isMaintenanceComplete()
    const lacking: object[] = []
    return {
      note(work: readonly object[]) {
        if (!isFirst) lacking.push(...work.filter(named.isLacking))
      },
      isOutdated: () => lacking.length > 0 || isUnfinished(),
      bring() {
        if (lacking.length > 0 && !isUnfinished()) named.bringLater(lacking, again)
      },
    }
  }

  /** Which work orders the back office finds, without all that the phone has of them already. */
  const findWorkOrders = async (query: object) => {
    let found: readonly string[] | undefined
    await pull(self.environment.api, {
      fetch: (api) => api.fetchWorkOrders({ ...query, per_page: 200, populatedKeys: undefined }),
      store: () => {},
      finish: (_, received) => (found = received),
    })
    return found
  }

  /** What a representative had to do and has no more. No pull of changes tells him that a colleague has got an order of his. */
  const findLostWork = async () => {
    const known = openOrders(database(), "_id").map(({ _id }) => _id)
    const found = await reporting("asking for the own work orders", () =>
      findWorkOrders({ disabled: false, status: toDo }),
    )
    return found ? known.filter((_id) => !found.includes(_id)) : []
  }

  /** What is found for a filter, where the phone has all of it: an admin's may find thousands. */
  const findKnown = async (filter: WorkOrderFilter) => {
    // Whoever only sorts leaves out none: the phone knows by itself what to show, with a network or not.
    const onlySorts = narrows(filter) && Object.keys(filter).every((key) => key === "sortBy")
    if (onlySorts && isMaintenanceComplete())
      return database()
        .select("WorkOrder", ["_id"], "disabled = false")
        .map(({ _id }) => _id)
    const { from_updatedAt, ...changed } = changedSince(readPullMark("workorders_last_updated"))
    const found = narrows(filter) ? await findWorkOrders({ ...changed, ...filter }) : undefined
    const db = database()
    return found?.every((_id) => db.get("WorkOrder", _id)) ? found : undefined
  }

  const strangers = new Set<string>()
  /** An order names its people by their ids. Without the name of a new colleague, it would seem to be nobody's. */
  const bringPeopleOf = async (orders: readonly { readonly assigned_to: readonly { _id?: string }[] }[]) => {
    const db = database()
    const isKnown = (_id: string) =>
      strangers.has(_id) || db.get("RepAdmin", _id) || db.get("AssignedTo", _id)
    const unknown = orders
      .flatMap(({ assigned_to }) => assigned_to.map(({ _id = "" }) => _id))
      .filter((_id) => _id && !isKnown(_id))
    if (unknown.length === 0) return
    for (const _id of unknown) strangers.add(_id)
    await reporting("fetching new colleagues", self.rootStore.synchronizationAdminStore.getAndSaveReps)
  }

  const bringClient = async (id: string) => {
    const found = await self.environment.api.getClientById(id)
    // The clients can have come meanwhile.
    if (found.kind !== "ok" || database().get("Client", id)) return
    const { user_id } = await new UserHelper().getUser()
    // A colleague's is there for the orders alone: he stands in no list of the representative's clients.
    const disabled = found.client.disabled || !found.client.assignedTo?.some(({ _id }) => _id === user_id)
    await new ClientHelper().addClients([Object.assign(found.client, { disabled })])
  }

  /** An order can be at a colleague's client, whom a sign-in doesn't bring: without him, nobody could begin the visit. */
  const bringClientsOfOrders = async () => {
    // The own ones are still coming.
    if (readPullMark("clients_last_updated") === "0") return
    const lacking = clientsInOrders(database()).filter((id) => !database().get("Client", id))
    for (const id of new Set(lacking)) await bringClient(id)
  }

  /** What was said of orders before they were his: pulls of changes bring only what is said from then on. */
  const bringThreadsOf = async (orders: readonly { readonly _id: string; readonly disabled: boolean }[]) => {
    const isNew = (_id: string) => database().get("WorkOrder", _id)?.disabled !== false
    // A filter also finds those that are no more, each time.
    const inUse = orders.filter(({ disabled }) => !disabled)
    const document_id = inUse.map(({ _id }) => _id).filter((_id) => isText(_id) && isNew(_id))
    if (document_id.length === 0 || readPullMark("comments_last_updated") === "0") return
    const isComplete = await reporting("fetching what was said of new work orders", () =>
      pull(self.environment.api, {
        fetch: (api) => api.fetchCommentThreads({ document_type: "workorder", document_id, disabled: false }),
        store: ({ commentThreads }) => service.updateCommentThreads(commentThreads),
      }),
    )
    if (!isComplete) await written((db) => writePullMark(db, "comments_last_updated", "0"))
  }

  const bringWorkOrders = async (
    filter: WorkOrderFilter,
    show: (found: readonly string[]) => void,
    wantsChangesOnly = false,
  ): Promise<boolean> => {
    const isAdmin = self.rootStore.preferencesStore.userRole === "admin"
    const isNarrowed = narrows(filter)
    const isWhole = (isAdmin && !wantsChangesOnly) || isNarrowed
    const disableOtherOrders = isAdmin && isWhole && !isNarrowed ? disableOthers("WorkOrder") : undefined
    let lostWork: readonly string[] = []
    let askedAt = 0
    const mark = "workorders_last_updated"
    const about = subjectsOf(mark, getOrderChanges)
    const isComplete = await pull(self.environment.api, {
      // Who filters waits neither for a pull that is still bringing all machines, nor for those that were given up long ago:
      // whatever new work is about comes with the changes.
      ...(!isNarrowed && { mark }),
      isOutdated: about.isOutdated,
      async fetch(api) {
        askedAt = Date.now()
        const since = readPullMark(mark)
        const { from_updatedAt, ...changed } = changedSince(since)
        if (!isAdmin && !isWhole && since !== "0") lostWork = await findLostWork()
        return api.fetchWorkOrders({ ...changed, ...(!isWhole && { from_updatedAt }), ...filter }, progress)
      },
      async store({ workOrders }) {
        await (isAdmin ? bringPeopleOf(workOrders) : bringThreadsOf(workOrders))
        const orders = workOrders.map(withLaterStatus(askedAt))
        await service.updateWorkOrders(orders)
        if (!isNarrowed) about.note(orders)
      },
      finish(db, received) {
        if (isNarrowed) show(received)
        else if (disableOtherOrders) disableOtherOrders(db, received)
        else db.updateAll("WorkOrder", { disabled: true }, "_id IN $0 AND NOT _id IN $1", lostWork, received)
      },
    })
    about.bring()
    if (!isAdmin) {
      void reporting("fetching the forms of work", self.rootStore.formStore.bringFormsOfOrders)
      void reporting("fetching the clients of work", bringClientsOfOrders)
    }
    return isComplete
  }
  const showFound = (filter: WorkOrderFilter) => (found: readonly string[]) => {
    // Somebody may have chosen another filter meanwhile.
    if (compareStructural(filter, self.workOrdersFilters)) self.updateWorkOrderIds(found)
  }
  const getOrderChanges = () => bringWorkOrders({}, () => {}, true)
  const getAndSaveWorkOrders = (filter: WorkOrderFilter = {}) => bringWorkOrders(filter, showFound(filter))
  /** Brings the orders themselves only where the phone lacks one that is found. */
  const applyFilter = async (filter: WorkOrderFilter, show: (found: readonly string[]) => void) => {
    const known = await findKnown(filter)
    if (!known) return bringWorkOrders(filter, show)
    show(known)
    // Whoever has waited for the filter finds its orders in the list.
    await changesShown()
    return true
  }
  /** What the back office finds by now for the filter that is in force: "today" is another day, and there is new work. */
  const findAnew = async () => {
    const filter = self.workOrdersFilters
    return !self.isAppliedFilters() || applyFilter(filter, showFound(filter))
  }
  let finding: Promise<boolean> | undefined
  const findFiltered = () => {
    finding ??= findAnew().finally(() => {
      finding = undefined
    })
    return finding
  }

  const getAndSaveWorkOrderRequests = async (): Promise<boolean> => {
    const mark = "workRequests_last_updated"
    const about = subjectsOf(mark, getAndSaveWorkOrderRequests)
    const isComplete = await pull(self.environment.api, {
      mark,
      isOutdated: about.isOutdated,
      fetch: (api, from_updatedAt) => api.fetchWorkRequests({ from_updatedAt, exact_time: true }, progress),
      async store({ workRequests }) {
        await service.updateWorkRequests(workRequests)
        about.note(workRequests)
      },
    })
    about.bring()
    return isComplete
  }

  /** Somebody waits for the request itself. What it is about can take minutes, and shows once it has come. */
  const getAndSaveWorkOrderRequest = (_id: string): Promise<boolean> =>
    pull(self.environment.api, {
      fetch: (api) => api.fetchWorkRequestById(_id),
      async store({ workRequest }) {
        await service.updateWorkRequests([workRequest])
        if (named.isLacking(workRequest))
          named.bringLater([workRequest], () => getAndSaveWorkOrderRequest(_id))
      },
    })

  let wantedFilter: WorkOrderFilter | undefined
  let newAssets: Promise<unknown> | undefined

  return {
    ...whole,
    /** Also one that was registered since all machines last came. Nobody waits for all of them before one that has no such code. */
    async getAssetByBarcode(barcode: string) {
      const known = await service.getAssetByBarcode(barcode)
      if (known || !self.rootStore.networkInfoStore.isConnected) return known
      newAssets ??= reporting("looking for a new asset", whole.getAndSaveAssets).finally(() => {
        newAssets = undefined
      })
      await Promise.race([newAssets, sleep(5000)])
      return service.getAssetByBarcode(barcode)
    },

    /** Machines are moved between shops, and nobody tells a phone. */
    async refreshMachines() {
      isRefreshingAll = true
      try {
        await whole.getAndSaveClientContacts()
        await whole.getAndSaveClientLocations()
        await whole.getAndSaveAssets()
        await whole.getAndSaveAssetUnits()
      } finally {
        isRefreshingAll = false
      }
    },

    /** For a sign-in: one before it may have failed, and left nothing behind. */
    beginAnew: () => complete.clear(),
    getAndSaveCustomFields: () =>
      pull(self.environment.api, {
        fetch: (api) => api.fetchCustomFields(),
        store: ({ customFields }) => service.updateCustomFields(customFields),
        finish: disableOthers("CustomField"),
      }),

    /** What has changed, or with a filter all that the back office finds for it. */
    getAndSaveWorkOrders,

    /** For an order that opens before its client has come. */
    bringClient,

    /** What has changed, for whoever looks at an order. */
    getOrderChanges,

    /** What has changed, for whoever opens the list. An admin, who has everybody's orders, gets them all with a refresh. */
    async getChangedWorkOrders() {
      const isComplete = await getOrderChanges()
      return (await findFiltered()) && isComplete
    },

    async refreshWorkOrders() {
      const isComplete = await getAndSaveWorkOrders()
      return (await findFiltered()) && isComplete
    },

    /** The former filter stays until the back office has answered for the new one. */
    async applyWorkOrdersFilters(filter: WorkOrderFilter) {
      wantedFilter = filter
      const apply = (found: readonly string[]) => {
        if (wantedFilter !== filter) return
        self.updateWorkOrdersFilters(filter)
        self.updateWorkOrdersSeenKeys(seenKeysOf(filter))
        self.updateWorkOrderIds(found)
      }
      if (narrows(filter)) {
        const isAnswered = await applyFilter(filter, apply).catch((error) => {
          throw readableFailure(error)
        })
        if (!isAnswered) throw new Error(translate("netInfo.poorConnection"))
        return
      }
      // Without a filter the phone knows what to show, with a network or not.
      apply([])
      void reporting("fetching work orders", getOrderChanges)
    },

    async getAndSaveCommentThreads() {
      const sent = await service.getSentComments()
      return pull(self.environment.api, {
        mark: "comments_last_updated",
        fetch: (api, from_updatedAt) =>
          api.fetchCommentThreads({ document_type: "workorder", from_updatedAt, exact_time: true }, progress),
        store: ({ commentThreads }) => service.updateCommentThreads(commentThreads),
        finish(db) {
          for (const _id of sent.filter((own) => hasReturned(db, own))) {
            db.delete("CommentThread", _id)
            // Its picture has the same id here. While a record names the file, no start deletes it.
            db.delete("MediaStorage", _id)
          }
        },
      })
    },

    getAndSaveWorkOrderRequests,
    getAndSaveWorkOrderRequest,
  }
}

/** At a sign-in: what the account's modules need, in the order in which the records refer to each other. */
export const firstPull = (self: State & ReturnType<typeof pulls>) => {
  const maintenance: readonly (readonly [LoginStep, () => Promise<unknown>])[] = [
    ["assetTypes", self.getAndSaveAssetTypes],
    ["clientContacts", self.getAndSaveClientContacts],
    ["clientLocations", self.getAndSaveClientLocations],
    ["assets", self.getAndSaveAssets],
    ["assetUnits", self.getAndSaveAssetUnits],
    ["workOrderCategories", self.getAndSaveWorkOrderCategories],
    ["workOrders", () => self.getAndSaveWorkOrders()],
    ["workOrders", self.getAndSaveCommentThreads],
    ["workOrderRequests", self.getAndSaveWorkOrderRequests],
  ]
  return {
    async getAllAndSaveServices() {
      const { authStore, preferencesStore, productSelectionStore } = self.rootStore
      const modules = (await new PreferencesHelper().getAdapterUser("modules")) ?? []
      const steps: typeof maintenance = [
        ...(preferencesStore.userRole === "user"
          ? ([["customFields", self.getAndSaveCustomFields]] as const)
          : []),
        ...(modules.includes("Item Status")
          ? ([["itemStatus", productSelectionStore.getAndSaveItemStatusTypes]] as const)
          : []),
        ...(modules.includes("CMMS") ? maintenance : []),
      ]
      self.beginAnew()
      for (const [step, work] of steps) {
        authStore.setLoginMessagesStatus(step)
        await work()
      }
    },
  }
}
