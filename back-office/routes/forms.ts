import { create, list, one } from "../answers"
import type { Call, Route } from "../call"
import { items, number } from "../json"
import type { Row } from "../table"

const since = (row: Row, [time]: string[]) => number(row.time) >= number(time)
/** A form without `reps` is for all representatives. */
const isFor = ({ reps }: Row, wanted: string[]) =>
  items(reps).length === 0 || items(reps).some((id) => wanted.includes(`${id}`))
const until = (row: Row, [time]: string[]) => number(row.time) <= number(time)

export const formRoutes: Route[] = [
  ["GET /sales/form", list("forms", { where: { reps: isFor } })],
  ["GET /sales/form/:id", one("forms")],
  [
    "GET /sales/activity-form-result",
    list("formResults", { where: { from_time: since, to_time: until }, newest: "time" }),
  ],
  ["POST /sales/activity-form-result", postResult],
  ["GET /sales/storecheck-template", list("storeChecks")],
  ["GET /sales/item-status-type", list("itemStatusTypes")],
]

/** Stores a filled form as a result of its own and as an activity of its visit. */
function postResult(call: Call) {
  const result = create("formResults")(call) as Row
  call.world.tables.activities.put({ ...result, _id: undefined, kind: "forms", comments: [] })
  return result
}
