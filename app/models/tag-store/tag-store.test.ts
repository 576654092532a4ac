import { database } from "../../database/records"
import { TagsHelper } from "../../helpers/tags-helper"
import { signedInPhone, startTestOffice } from "../../services/api/testing"
import { Environment } from "../environment"
import { createRootStore } from "../root-store/root-store"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

const phone = async (namespace: string) => {
  const { api } = await signedInPhone(namespace)
  const tag = (_id: string, type: string) => ({ _id, tag: _id, type })
  database().saveAll("Tag", [
    tag("Dairy", "client"),
    tag("Drinks", "client"),
    tag("North", "area"),
    tag("Shelf", "photo"),
  ])
  database().saveAll("Speciality", [
    { _id: "s", name: "Sweets", local_name: null },
    { _id: "old", name: "Old", disabled: true, is_selected: true },
  ])
  const { tagStore } = createRootStore(new Environment(api))
  return { world: office.world(namespace), tagStore }
}
const idsOf = (items: readonly { _id: string }[]) => items.map(({ _id }) => _id)

test("what is ticked in the picker filters only after it is read, and one kind can be cleared alone", async () => {
  const { tagStore } = await phone("choose")
  await tagStore.searchForClientsTags("d", "client")
  await tagStore.searchForClientsSpecialities("swe")
  tagStore.updateTargetTagByIndex("client", "Dairy")
  tagStore.updateTargetTagByIndex("speciality", "s")
  expect(tagStore.clientTags.map(({ is_selected }) => is_selected)).toEqual([true, false])
  expect(tagStore.clientSpecialities).toMatchObject([{ name: "Sweets", is_selected: true }])
  expect(await new TagsHelper().getSelectedTags()).toEqual([])

  for (const id of ["Dairy", "North", "Shelf"]) await tagStore.updateTagById(id)
  await tagStore.updateSpecialityById("s")
  expect(tagStore.selectedTags).toEqual([])
  await tagStore.getSelectedTags()
  await tagStore.getSelectedSpecialities()
  tagStore.resetSelectedTags()
  expect([tagStore.clientTags, tagStore.clientSpecialities]).toEqual([[], []])
  expect(idsOf(tagStore.selectedTags)).toEqual(["Dairy", "North", "Shelf"])
  expect(idsOf(tagStore.selectedSpecialities)).toEqual(["s"])

  await tagStore.resetTagsByType("photo")
  await tagStore.resetSpecialities()
  expect(idsOf(tagStore.selectedTags)).toEqual(["Dairy", "North"])
  expect(tagStore.selectedSpecialities).toEqual([])
})

test("a label of photos filters no clients: whoever has chosen one still finds them by their codes", async () => {
  const { tagStore } = await phone("labels")
  database().save("Client", { client_id: "1", name: "Bakery", client_code: "C-77" })
  await tagStore.updateTagById("Shelf")
  await tagStore.getSelectedTags()
  expect((await tagStore.findClients("c-77", true)).clients).toHaveLength(1)
})

test("a failure leaves the list and frees the picker; a late answer doesn't replace a newer one", async () => {
  const { tagStore } = await phone("late")
  await tagStore.searchForTags("", "client")
  const filter = jest.spyOn(TagsHelper.prototype, "filterTags")
  filter.mockRejectedValueOnce(new Error("The disk is broken"))
  await expect(tagStore.searchForTags("x", "client")).rejects.toThrow("The disk is broken")
  expect([idsOf(tagStore.clientTags), tagStore.isLoading]).toEqual([["Dairy", "Drinks"], false])

  const all = await new TagsHelper().filterTags("", "client")
  filter.mockImplementationOnce(() => new Promise((resolve) => setTimeout(() => resolve(all), 20)))
  await Promise.all([tagStore.searchForTags("", "client"), tagStore.searchForTags("dri", "client")])
  expect(idsOf(tagStore.clientTags)).toEqual(["Drinks"])
})

test("a refresh brings new tags, keeps the selection, and asks next time only for what changed since", async () => {
  const { world, tagStore } = await phone("refresh")
  const [first] = world.tables.tags.filter(({ type }) => type === "area")
  await tagStore.onPullToRefreshTags()
  await tagStore.updateTagById(first!._id)
  world.tables.tags.put({ _id: first!._id, tag: "New name" })

  world.fail({ call: "GET /sales/tag", status: 500 })
  await expect(tagStore.onPullToRefreshTags()).rejects.toThrow()
  await tagStore.onPullToRefreshTags()
  expect(tagStore.areaTags).toContainEqual(
    expect.objectContaining({ _id: first!._id, tag: "New name", is_selected: true }),
  )
  const marks = world.calls("GET /sales/tag").map(({ query }) => query.from_updatedAt)
  expect(marks.at(-1)).toMatch(/^\d{13}$/)
  expect(marks.at(-1)).toBe(marks.at(-2))
})

test("a tag that the company has given up is offered to nobody, and filters no clients any more", async () => {
  const { world, tagStore } = await phone("given-up")
  await tagStore.onPullToRefreshTags()
  const [kept, gone] = world.tables.tags.filter(({ type }) => type === "photo")
  await tagStore.updateTagById(gone!._id)
  world.tables.tags.put({ _id: gone!._id, disabled: true })
  await tagStore.onPullToRefreshTags()
  await tagStore.searchForTags("", "photo")
  const offered = idsOf(tagStore.photoTags)
  expect([offered.includes(kept!._id), offered.includes(gone!._id)]).toEqual([true, false])
  await tagStore.getSelectedTags()
  expect(tagStore.selectedTags).toEqual([])
})
