import { create, list, one } from "../answers"
import type { Call, Route } from "../call"
import { items, number } from "../json"
import type { Row } from "../table"

const since = (row: Row, [time]: string[]) => number(row.time) >= number(time)
/** An empty `reps` means everybody. */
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

/** A filled form is a document of its own and belongs to its visit. */
function postResult(call: Call) {
  const result = create("formResults")(call) as Row
  call.world.tables.activities.put({ ...result, _id: undefined, kind: "forms", comments: [] })
  return result
}
