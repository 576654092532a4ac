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
  return { company: office.world(namespace), ...createRootStore(new Environment(api)) }
}

test("pages join the timeline; one that fails leaves it as it was", async () => {
  const { company, historyStore } = await phone("pages")
  await historyStore.loadVisits(1)
  const [first] = historyStore.visits
  expect(historyStore).toMatchObject({ status: "done", isRefreshing: false, loadingMoreVisits: false })
  expect(first?.activities.length).toBeGreaterThan(0)

  const before = historyStore.visits
  company.fail({ call: "GET /sales/visit", status: 500 })
  await historyStore.loadVisits(2)
  expect(historyStore).toMatchObject({ status: "error", isRefreshing: false, loadingMoreVisits: false })
  expect(historyStore.visits).toBe(before)
  await historyStore.loadVisits(2)
  expect(historyStore.visits.length).toBeGreaterThan(before.length)
  expect(historyStore.visits[0]).toBe(first)
})

test("a comment is its author's, and stays with its activity", async () => {
  const { company, timelineStore, preferencesStore } = await phone("comments")
  await timelineStore.loadVisits(1, undefined, undefined, undefined, undefined, "user")
  const day = timelineStore.visits.find(({ activities }) =>
    activities.some((visit) => visit.activities.length),
  )
  const visit = day?.activities.find(({ activities }) => activities.length)
  const activity = visit?.activities[0]
  if (!day || !visit || !activity) throw new Error("The seeded visits have no activities")

  timelineStore.updateComments(activity.comments)
  preferencesStore.updateUserRole("user")
  const target = { activityId: activity.id, activityType: activity.activityType }
  await timelineStore.postNewComment({ comment: "Well done", time: 5 }, target)
  expect(company.calls("POST /main/*").map(({ body }) => body)).toMatchObject([
    { comment: "Well done", time: 5, user_type: "rep", user_id: expect.stringMatching(/^[\da-f]{24}$/) },
  ])

  timelineStore.updateComments([], { visitId: day.id, parentActivityId: visit.id, activityId: activity.id })
  const shown = timelineStore.visits
    .flatMap(({ activities }) => activities.flatMap((entry) => entry.activities))
    .find(({ id }) => id === activity.id)
  expect(shown?.commentsCount).toBe(activity.comments.length + 1)
  expect(shown?.comments.at(-1)).toMatchObject({ comment: "Well done" })
  expect(timelineStore.comments).toEqual([])
})
