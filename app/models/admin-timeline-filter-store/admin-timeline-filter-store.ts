/*
 * Holds two parallel sets of lists, for clients and for representatives, which go through the same
 * steps. A fetched list gets its ticks from the temporary selection and then replaces the shown
 * one. A tick by the admin takes two calls: one turns the mark in the shown list, the other adds
 * the entry to the temporary selection or removes it. Without the second call, the next fetch
 * loses the mark. Confirming is left to the caller, who writes the selected lists through the
 * setters. The lists are frozen, so a change puts a new array in place.
 */
import { flow, toGenerator, types } from "mobx-state-tree"
import type { RecordOf } from "../../database/engine/types"
import { ClientHelper } from "../../helpers/client-helper"
import { type AdminRep, RepAdminHelper } from "../../helpers/rep-admin-helper"
import { getThisDayDuration } from "../../utils/dates"
import { setters } from "../extensions/setters"
import { storeModel } from "../store-model"

type Ticked = { readonly isSelected?: boolean }
type ClientEntry = Ticked &
  Pick<RecordOf<"Client">, "client_id" | "name"> & { readonly distance?: number | null }
type RepEntry = Ticked & Partial<AdminRep> & { readonly id: string }

const isClient = (id: string) => (client: ClientEntry) => client.client_id === id
const isRep = (id: string) => (rep: RepEntry) => rep.id === id

/** The found entries. Those that are selected already have their tick. */
const withTicks = <Entry extends Ticked>(
  found: readonly Entry[],
  selected: readonly Entry[],
  isSame: (entry: Entry) => (other: Entry) => boolean,
) => found.map((entry) => (selected.some(isSame(entry)) ? { ...entry, isSelected: true } : entry))

/**
 * An index of -1, from an id that isn't in the list, matches no place, so nothing is turned.
 */
const turned = <Entry extends Ticked>(list: readonly Entry[], index: number) =>
  list.map((entry, place) => (place === index ? { ...entry, isSelected: !entry.isSelected } : entry))

/**
 * Compares through isSame and not by identity, because turning a tick makes a copy of the entry.
 * With a and b in the list, passing b leaves a, and passing c gives a, b, c.
 */
const addedOrRemoved = <Entry>(list: readonly Entry[], entry: Entry, isSame: (other: Entry) => boolean) => {
  const index = list.findIndex(isSame)
  return index === -1 ? [...list, entry] : list.filter((_, place) => place !== index)
}

const noDates = { selectedFromDate: 0, selectedToDate: 0 }
const clientList = types.frozen<readonly ClientEntry[]>([])
const repList = types.frozen<readonly RepEntry[]>([])

/**
 * What narrows an admin's timeline: dates, clients and representatives. A tick in a picker counts once its selection is
 * confirmed; until then it is temporary.
 *
 * No screen uses this store: the timeline is a page of the back office, with filters of its own (`hosted-pages.ts`).
 */
export const AdminTimelineFilterStoreModel = storeModel("AdminTimelineFilterStore")
  .props({
    /** The first and the last moment, in milliseconds; 0 stands for one that isn't chosen. */
    selectedFromTo: types.frozen(noDates),
    selectedFilter: types.maybeNull(types.string),
    clients: clientList,
    searchClientsTerm: "",
    tempSelectedClients: clientList,
    selectedClients: clientList,
    reps: repList,
    searchRepsTerm: "",
    tempSelectedReps: repList,
    selectedReps: repList,
  })
  .views((self) => ({
    // Both have to be above 0: with 5 and 0 the dates count as not chosen, with 5 and 9 as chosen.
    thereIsSelectedDateTimeFilter: () =>
      self.selectedFromTo.selectedFromDate > 0 && self.selectedFromTo.selectedToDate > 0,
    findClientIndex: (id: string) => self.clients.findIndex(isClient(id)),
    findRepIndex: (id: string) => self.reps.findIndex(isRep(id)),
  }))
  .views((self) => ({
    /** Today, until the admin has chosen both dates. */
    getSelectedFromTo() {
      if (self.thereIsSelectedDateTimeFilter()) return self.selectedFromTo
      const { from, to } = getThisDayDuration()
      return { selectedFromDate: Number(from), selectedToDate: Number(to) }
    },
  }))
  .actions((self) => ({
    // Writes both moments despite its name, so a caller that changes one has to pass the other
    // along.
    updateSelectedFromDate(selectedFromDate: number, selectedToDate: number) {
      self.selectedFromTo = { selectedFromDate, selectedToDate }
    },
    ...setters(self, {
      updateSelectedFilter: "selectedFilter",
      updateClients: "clients",
      updateSearchClientsTerm: "searchClientsTerm",
      updateTempSelectedClients: "tempSelectedClients",
      updateSelectedClients: "selectedClients",
      updateReps: "reps",
      updateSearchRepsTerm: "searchRepsTerm",
      updateTempSelectedReps: "tempSelectedReps",
      updateSelectedReps: "selectedReps",
    }),
    // The offered clients and representatives stay, with the marks they have; the next fetch
    // derives the marks anew from the emptied temporary lists.
    resetAllFilters() {
      self.selectedFromTo = noDates
      self.selectedFilter = null
      self.searchClientsTerm = self.searchRepsTerm = ""
      self.tempSelectedClients = self.selectedClients = []
      self.tempSelectedReps = self.selectedReps = []
    },
    // Turns the mark in the shown list only; addOrRemoveClientToTmpSelectedClients is what carries
    // it over to later lists.
    selectClient(id: string) {
      self.clients = turned(self.clients, self.findClientIndex(id))
    },
    selectRep(id: string) {
      self.reps = turned(self.reps, self.findRepIndex(id))
    },
    addOrRemoveClientToTmpSelectedClients(client: ClientEntry) {
      self.tempSelectedClients = addedOrRemoved(self.tempSelectedClients, client, isClient(client.client_id))
    },
    addOrRemoveRepToTmpSelectedReps(rep: RepEntry) {
      self.tempSelectedReps = addedOrRemoved(self.tempSelectedReps, rep, isRep(rep.id))
    },
  }))
  .actions((self) => {
    // The temporary selection is read after the wait, so a tick made while the search runs also
    // shows on the list that arrives. If the search fails, the shown list stays as it was and the
    // returned promise rejects.
    const offerClients = flow(function* (finding: Promise<readonly ClientEntry[]>) {
      const found = yield* toGenerator(finding)
      self.updateClients(withTicks(found, self.tempSelectedClients, (client) => isClient(client.client_id)))
    })
    const offerReps = flow(function* (finding: Promise<readonly RepEntry[]>) {
      const found = yield* toGenerator(finding)
      self.updateReps(withTicks(found, self.tempSelectedReps, (rep) => isRep(rep.id)))
    })
    return {
      getClientsForFilter: () => offerClients(new ClientHelper().getClientsForAdminFilter(20)),
      searchInClients(text: string) {
        // Set before the search is awaited, so the term is in the store while the answer is still
        // on its way.
        self.updateSearchClientsTerm(text)
        return offerClients(new ClientHelper().searchClientsForAdminFilter(50, text))
      },
      getRepsForFilter: () => offerReps(new RepAdminHelper().getRepsFromRealm(undefined, 20)),
      searchInReps(text: string) {
        self.updateSearchRepsTerm(text)
        return offerReps(new RepAdminHelper().searchReps(text))
      },
    }
  })
