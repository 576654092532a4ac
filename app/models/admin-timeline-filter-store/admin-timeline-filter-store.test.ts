/*
 * Runs the filter store of a fresh root store against a test database with 30 clients and 30
 * representatives. One test takes both pickers through the same steps, to show that a tick
 * outlives the replacement of the shown list by a search. The other covers the dates and the
 * reset. Ticking takes two calls, one for the shown list and one for the temporary selection.
 */
import { database } from "../../database/records"
import { openTestDatabase } from "../../database/testing"
import { Api } from "../../services/api"
import { Environment } from "../environment"
import { createRootStore } from "../root-store/root-store"

const numbers = Array.from({ length: 30 }, (_, index) => index)

beforeEach(async () => {
  await openTestDatabase()
  // Even numbers become Omar and odd ones Rana, so number 1 has place 1 among all, and a search
  // for either name finds 15.
  const names = numbers.map((number) => `${number % 2 ? "Rana" : "Omar"} ${number}`)
  database().saveAll(
    "RepAdmin",
    names.map((name, index) => ({ _id: `r${index}`, name })),
  )
  database().saveAll(
    "Client",
    names.map((name, index) => ({ client_id: `c${index}`, name })),
  )
})

/** The same actions for the list of clients and for that of representatives. */
const lists = () => {
  const store = createRootStore(new Environment(new Api())).adminTimelineFilterStore
  return {
    store,
    clients: {
      offer: store.getClientsForFilter,
      search: store.searchInClients,
      tick: store.selectClient,
      // The index counts in the list of this moment, since a search puts another list in its
      // place.
      keep: (index: number) => store.addOrRemoveClientToTmpSelectedClients(store.clients[index]!),
      offered: () => store.clients,
      kept: () => store.tempSelectedClients,
      id: "c1",
    },
    reps: {
      offer: store.getRepsForFilter,
      search: store.searchInReps,
      tick: store.selectRep,
      keep: (index: number) => store.addOrRemoveRepToTmpSelectedReps(store.reps[index]!),
      offered: () => store.reps,
      kept: () => store.tempSelectedReps,
      id: "r1",
    },
  }
}
/**
 * Gives places, not ids: [1] means that just the second entry is ticked.
 */
const ticked = (list: readonly { isSelected?: boolean }[]) =>
  list.flatMap(({ isSelected }, place) => (isSelected ? place : []))

test.each(["clients", "reps"] as const)("%s that were ticked stay so through a search", async (kind) => {
  const { offer, search, tick, keep, offered, kept, id } = lists()[kind]
  await offer()
  expect(offered()).toHaveLength(20)
  tick(id)
  keep(1)
  expect(ticked(offered())).toEqual([1])

  await search("rANA")
  // The case of the letters doesn't matter. The ticked entry, number 1, moves from place 1 to
  // place 0, as number 0 is an Omar.
  expect(offered()).toHaveLength(15)
  expect(ticked(offered())).toEqual([0])
  await search("nobody")
  // An empty result leaves the temporary selection alone, and the tick comes back from there.
  expect([offered().length, kept().length]).toEqual([0, 1])

  await offer()
  expect(ticked(offered())).toEqual([1])
  tick(id)
  keep(1)
  expect([ticked(offered()), kept()]).toEqual([[], []])
  tick("unknown")
  expect(ticked(offered())).toEqual([])
})

test("the days are today's until both are chosen, and a reset keeps only what is offered", async () => {
  const { store } = lists()
  const today = store.getSelectedFromTo()
  expect(new Date(today.selectedFromDate).toTimeString()).toMatch("00:00:01")
  expect(new Date(today.selectedToDate + 1).toTimeString()).toMatch("00:00:00")
  // A last moment of 0 counts as not chosen, so today is still given.
  store.updateSelectedFromDate(5, 0)
  expect(store.getSelectedFromTo()).toEqual(today)
  store.updateSelectedFromDate(5, 9)
  expect(store.getSelectedFromTo()).toEqual({ selectedFromDate: 5, selectedToDate: 9 })

  await store.searchInClients("omar")
  await store.searchInReps("omar")
  const { clients, reps } = store
  store.updateSelectedFilter("late")
  store.updateTempSelectedClients(clients)
  store.updateSelectedClients(clients)
  store.updateTempSelectedReps(reps)
  store.updateSelectedReps(reps)
  store.resetAllFilters()
  expect(store).toMatchObject({
    clients,
    reps,
    selectedFromTo: { selectedFromDate: 0, selectedToDate: 0 },
    selectedFilter: null,
    searchClientsTerm: "",
    searchRepsTerm: "",
    selectedClients: [],
    tempSelectedClients: [],
    selectedReps: [],
    tempSelectedReps: [],
  })
})
