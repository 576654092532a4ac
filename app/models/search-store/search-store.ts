import { types } from "mobx-state-tree"
import { ClientHelper } from "../../helpers/client-helper"
import { pageSize } from "../../helpers/client-queries"
import type { ClientRow } from "../../helpers/clients-helper"
import { translate } from "../../i18n"
import { reporting } from "../../utils/failures"
import { searchTermInValue } from "../../utils/text"
import { setters } from "../extensions/setters"
import { shown } from "../extensions/shown"
import { storeModel } from "../store-model"
import { type RecordedRow, withArrived, withWaiting } from "./recorded-rows"

type Search = { readonly text: string; readonly all: boolean; readonly pages: number }
type Answer = {
  readonly search: Search | undefined
  readonly clients: readonly ClientRow[]
  /** How many match. Left out where it is the same as before. */
  readonly count?: number
}

/** The list of clients from which the representative chooses. */
export const SearchModel = storeModel("Search")
  .props({
    clients: types.frozen<readonly ClientRow[]>([]),
    /** The clients who wait to be sent, and the new ones who were just sent. */
    recorded: types.frozen<readonly RecordedRow[]>([]),
    searchTerm: "",
    /** How many clients the phone has in all, whatever is searched. */
    totalClientsCount: 0,
    totalPages: 0,
    /** How many clients match the search, however many of them are read. */
    foundCount: 0,
    refreshing: false,
  })
  /** The search that the list shows. Without one, it shows the latest changes, or the nearest clients. */
  .volatile(() => ({ search: undefined as Search | undefined }))
  .views((self) => ({
    /** The page to ask for at the end of the list. */
    get nextPage() {
      return (self.search?.pages ?? 0) + 1
    },
    /**
     * Recorded clients are shown first, where the representative looks for them. With a filter, only clients that the
     * back office knows are shown.
     */
    get onTop(): readonly RecordedRow[] {
      const { clientFilters, selectedSpecialities } = self.rootStore.tagStore
      if (clientFilters.length > 0 || selectedSpecialities.length > 0) return []
      return self.recorded.filter(({ name }) => searchTermInValue(name ?? "", self.searchTerm))
    },
  }))
  .views((self) => ({
    /** How many match in all: the stored clients, and the new ones who are only in the queue. */
    get matchCount(): number {
      return self.foundCount + self.onTop.filter(({ client_id }) => !client_id).length
    },
  }))
  .actions((self) =>
    setters(self, {
      updateSearchTerm: "searchTerm",
      updateTotalClientsCount: "totalClientsCount",
      updateRefreshing: "refreshing",
      updateClients: "clients",
      updateTotalPages: "totalPages",
    }),
  )
  .actions((self) => ({
    /** Shows the clients who wait in the queue. `added` has new ones, who may be sent before the queue is read. */
    showRecorded(added: readonly RecordedRow[] = []) {
      self.recorded = withWaiting([...added, ...self.recorded])
    },
    showArrived() {
      self.recorded = withArrived(self.recorded)
    },
    forgetRecorded(syncId: string) {
      self.recorded = self.recorded.filter((row) => row.syncId !== syncId)
    },
  }))
  .actions((self) => ({
    receive({ search, clients, count = self.foundCount }: Answer) {
      self.search = search
      self.clients = clients
      self.foundCount = count
      self.totalPages = Math.ceil(count / pageSize)
      self.status = "done"
    },
  }))
  .actions((self) => {
    const stored = new ClientHelper()

    const show = shown({
      of: ["Client"],
      async find(search?: Search): Promise<Answer> {
        if (!search) return { search, clients: await stored.getRecentlyAddedClients() }
        const { text, all, pages } = search
        const found = await self.rootStore.tagStore.findClients(text, all, pages, { firstPage: 1 })
        // Counting costs more than reading a page. The next page of the same list needn't do it again.
        const isNextPage = pages > 1 && pages === self.nextPage
        return { search, clients: found.clients, ...(!isNextPage && { count: found.count }) }
      },
      show: self.receive,
    })
    const count = shown({
      of: ["Client"],
      find: () => stored.getClientsCount(),
      show: self.updateTotalClientsCount,
    })
    const followRecorded = shown({
      of: ["Client", "UnSynced"],
      find: async () => {},
      show: self.showArrived,
    })
    let reading = 0

    const refreshing = async (work: () => Promise<unknown>) => {
      self.updateRefreshing(true)
      try {
        await work()
      } finally {
        self.updateRefreshing(false)
      }
    }

    return {
      getTotalClientsCount: () => count(),

      /** Follows the clients who wait to be sent, and the new ones who were just sent. */
      getRecordedClients: () => followRecorded(),

      /** A later page is added to the list. */
      async searchClients(text: string, all = true, page = 1) {
        // A list can report its end several times. Load each page once, after the one before it.
        if (page > 1 && (reading > 0 || page !== self.nextPage)) return
        reading++
        self.setStatus("pending")
        self.updateSearchTerm(text)
        // The representative comes back to the list: show as many pages as before.
        const pages = page === 1 && text === self.search?.text ? self.search.pages : page
        // After a failure the old list stays.
        await show({ text, all, pages }).catch(() => self.setStatus("done"))
        reading--
      },

      getRecentlyAddedClients: () => show(),

      refreshClientList: () => refreshing(() => show(self.search)),

      /** Asks the back office what changed. */
      refreshClientsAndJourney: () =>
        refreshing(async () => {
          const isComplete = await self.rootStore.setupStore.getAllClients()
          if (!isComplete) throw new Error(translate("netInfo.poorConnection"))
          // The back office may have changed today's plan.
          void reporting("planning today anew", self.rootStore.plansStore.refreshTodayPlans)
        }),

      resetStore() {
        show.forget()
        self.search = undefined
        self.status = "idle"
        self.clients = []
        self.recorded = []
        self.searchTerm = ""
        self.totalClientsCount = 0
      },
    }
  })
