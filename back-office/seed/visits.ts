/*
 * Builds the demo account's 36 past visits and, for each, one note and one photo. `past` fixes id,
 * client and time once, and both tables are derived from it by position, so an activity carries
 * the `visit_id`, client and rep of its visit.
 */
import { HERE } from "../call"
import { objectId, rows } from "../table"
import { clientSeeds } from "./clients"
import { company } from "./company"
import { moment, turn } from "./random"

const [rep] = company.reps
const visitId = (index: number) => `20000000-0000-4000-8000-${String(index).padStart(12, "0")}`

/** What the demo account did in the last two weeks: three visits a day, with notes and photos. */
const past = Array.from({ length: 36 }, (_, index) => ({
  visit_id: visitId(index),
  client: objectId("clients", index % 25),
  time: moment(-1 - Math.floor(index / 3), 9 + (index % 3) * 2),
}))

/**
 * The client's id and name both come from `index % 25`, so they must change together. The length
 * cycles through five values: index 3 gives 20 + 3 * 7 = 41 minutes, and the shortest, 20, still
 * covers the photo taken at minute 10.
 */
const visits = rows(
  "visits",
  past.map(({ visit_id, client, time }, index) => ({
    visit_id,
    client,
    client_name: clientSeeds.clients.make(index % 25).name,
    user: rep?._id,
    user_name: rep?.name,
    time,
    start_time: time,
    end_time: time + (20 + (index % 5) * 7) * 60_000,
    total_time: (20 + (index % 5) * 7) * 60_000,
    start_geo_tag: { lat: 31.96, lng: 35.87 },
    tags: [],
  })),
)

const remarks = [
  "Owner asks for a bigger cooler",
  "Shelf is tidy",
  "المنافس يقدم خصماً هذا الأسبوع",
  "Second order next week",
]
const activities = rows(
  "activities",
  past.flatMap(({ visit_id, client, time }, index) => {
    const shared = { visit_id, client, user: rep?._id, user_name: rep?.name, comments: [] }
    return [
      { ...shared, kind: "notes", time: time + 300_000, content: turn(remarks, index) },
      { ...shared, kind: "photos", time: time + 600_000, photo: `${HERE}/files/shelf-${index}.png` },
    ]
  }),
)

export const visitSeeds = {
  visits,
  activities,
  /** Documents that phones had turned into PDF. */
  conversions: [],
}
