import { types } from "mobx-state-tree"
import { ClientHelper } from "../../helpers/client-helper"
import type { ClientRow } from "../../helpers/clients-helper"
import { translate } from "../../i18n"
import { latestQuestion } from "../../utils/latest-question"
import { setters } from "../extensions/setters"
import { storeModel } from "../store-model"
import { type RecordedRow, withArrived, withWaiting } from "./recorded-rows"

type Search = { readonly text: string; readonly all: boolean; readonly pages: number }
type Answer = { readonly clients: readonly ClientRow[]; readonly totalPages?: number }

/** The list of clients from which the representative chooses. */
export const SearchModel = storeModel("Search")
  .props({
    clients: types.frozen<readonly ClientRow[]>([]),
    /** Those who wait to be sent, and the new ones who have just been. */
    recorded: types.frozen<readonly RecordedRow[]>([]),
    searchTerm: "",
    /** Of all clients, whatever is searched. */
    totalClientsCount: 0,
    totalPages: 0,
    refreshing: false,
  })
  /** What the list answers. Without a search it shows the latest changes. */
  .volatile(() => ({
    search: undefined as Search | undefined,
    questions: latestQuestion(),
  }))
  .views((self) => ({
    /** The page to ask for at the end of the list. */
    get nextPage() {
      return (self.search?.pages ?? 0) + 1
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
    /** Shows whoever waits to be sent, and a new client even before the queue has him: he may leave it at once. */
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
    setSearch(search: Search | undefined) {
      self.search = search
    },
    receive({ clients, totalPages = self.totalPages }: Answer) {
      self.clients = clients
      self.totalPages = totalPages
      self.status = "done"
    },
  }))
  .actions((self) => ({
    /** Shows the answer, unless something newer was asked meanwhile. After a failure the old list stays. */
    async show(search: Search | undefined, question: Promise<Answer>): Promise<void> {
      const before = self.search
      self.setSearch(search)
      try {
        await self.questions.ask(question, self.receive)
      } catch (error) {
        self.setSearch(before)
        self.setStatus("done")
        throw error
      }
    },
  }))
  .actions((self) => {
    const stored = new ClientHelper()

    const find = (text: string, all: boolean, page: number): Promise<Answer> =>
      self.rootStore.tagStore.findClients(text, all, page)
    const allPagesOf = async ({ text, all, pages }: Search): Promise<Answer> => {
      const answers = await Promise.all(
        Array.from({ length: pages }, (_, index) => find(text, all, index + 1)),
      )
      return { ...answers.at(-1), clients: answers.flatMap(({ clients }) => clients) }
    }
    const latestChanges = async (): Promise<Answer> => ({ clients: await stored.getRecentlyAddedClients() })

    const showAgain = () => self.show(self.search, self.search ? allPagesOf(self.search) : latestChanges())

    const refreshing = async (work: () => Promise<unknown>) => {
      self.updateRefreshing(true)
      try {
        await work()
      } finally {
        self.updateRefreshing(false)
      }
    }
    const getTotalClientsCount = async () => self.updateTotalClientsCount(await stored.getClientsCount())

    /** After changes in the clients. Whoever searches keeps his search, and the pages that he has seen. */
    const refreshClientList = () =>
      refreshing(async () => {
        await showAgain()
        self.showArrived()
        await getTotalClientsCount()
      })

    return {
      getTotalClientsCount,

      /** A later page joins the list. */
      async searchClients(text: string, all = true, page = 1) {
        // The end of a list can report itself again and again. Each page comes once, after the one before it.
        if (page > 1 && (self.questions.isOpen || page !== self.nextPage)) return
        self.setStatus("pending")
        self.updateSearchTerm(text)
        const shown = self.clients
        const answer = find(text, all, page)
        const question =
          page > 1 ? answer.then(({ clients }) => ({ clients: [...shown, ...clients] })) : answer
        await self.show({ text, all, pages: page }, question).catch(() => {})
      },

      getRecentlyAddedClients: () => self.show(undefined, latestChanges()),

      refreshClientList,

      /** Asks the back office what changed. */
      refreshClientsAndJourney: () =>
        refreshing(async () => {
          const isComplete = await self.rootStore.setupStore.getAllClients()
          await refreshClientList()
          if (!isComplete) throw new Error(translate("netInfo.poorConnection"))
        }),

      resetStore() {
        self.questions.forget()
        self.search = undefined
        self.status = "idle"
        self.clients = []
        self.recorded = []
        self.searchTerm = ""
        self.totalClientsCount = 0
      },
    }
  })
