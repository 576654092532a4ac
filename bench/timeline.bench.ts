import { openTestDatabase } from "../app/database/testing"
import { UserHelper } from "../app/helpers/user-helper"
import { Environment } from "../app/models/environment"
import { createRootStore } from "../app/models/root-store/root-store"
import { Api } from "../app/services/api"
import { VisitTimeline } from "../app/services/api/models/timeline"
import { compare } from "./compare"

const [pageCount, perPage] = [20, 10]
const some = <Item>(count: number, make: (index: number) => Item) =>
  Array.from({ length: count }, (_, index) => make(index))

/** A visit with a note, photos, a filled form and an audited shelf, as the back office sends it. */
const visit = (number: number) => {
  const time = Date.UTC(2026, 0, 30) - number * 3_600_000
  const activity = (kind: string, index = 0) => ({
    _id: `${kind}-${number}-${index}`,
    time,
    user_name: "Layla Haddad",
    client_name: "Al Noor Supermarket",
    comments: [{ _id: `c-${number}-${index}`, comment: "Please call the owner", time, user_type: "admin" }],
  })
  return {
    _id: `${number}`,
    visit_id: `visit-${number}`,
    user_name: "Layla Haddad",
    client_name: "Al Noor Supermarket",
    time,
    start_time: time,
    total_time: 1_800_000,
    start_geo_tag: { lat: 31.95, lng: 35.91 },
    notes: [{ ...activity("note"), content: "The owner asks for a bigger cooler next to the entrance" }],
    photos: some(4, (index) => ({
      ...activity("photo", index),
      media: [{ _id: `${index}`, publicUrl: `https://media.example/shelf-${number}-${index}.jpg` }],
    })),
    tasks: [],
    forms: [
      {
        ...activity("form"),
        results: Object.fromEntries(
          some(12, (index) => [
            `q${index}`,
            { type: "text", label: `Question ${index}`, value: "As agreed" },
          ]),
        ),
      },
    ],
    audits: [
      {
        ...activity("audit"),
        audits: some(8, (index) => ({
          _id: `a-${index}`,
          product_id: `p-${index}`,
          product_name: `Fresh milk ${index} l`,
          audit_time: time,
          inventories: [{ _id: "i", shelf_qun: 12, shelf_price: 850, store_qun: 30, note: null }],
        })),
      },
    ],
  }
}
const pages = some(pageCount, (page) =>
  JSON.stringify({
    total_pages: pageCount,
    current_page: page + 1,
    data: some(perPage, (index) => visit(page * perPage + index)),
  }),
)

// Compared with only parsing the same pages into their visits.
compare("a timeline of 200 visits in 20 pages", 2, async () => {
  await openTestDatabase()
  await new UserHelper().addOrUpdateUserData({ user_id: "rep" })
  const api = new Api()
  let next = 0
  const answer = async () => ({ ok: true, data: JSON.parse(pages[next++ % pageCount] ?? "") })
  Object.defineProperty(api, "transportClient", { value: { request: answer } })
  const { historyStore } = createRootStore(new Environment(api))
  return {
    bare: () => {
      for (const page of pages) JSON.parse(page).data.map((received: object) => VisitTimeline.from(received))
    },
    ours: async () => {
      historyStore.setVisits([])
      for (let page = 1; page <= pageCount; page++) await historyStore.loadVisits(page)
    },
  }
})
