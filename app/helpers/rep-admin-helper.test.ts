/*
 * Saves 120 representatives, one of them with a faulty field, then searches and deletes them. They
 * are stored in batches of 50, 50 and 20.
 */
import { openTestDatabase } from "../database/testing"
import { Rep } from "../services/api/models/accounts"
import { RepAdminHelper } from "./rep-admin-helper"

test("a value of the wrong kind costs a representative no more than itself", async () => {
  const db = await openTestDatabase()
  const reps = new RepAdminHelper()
  const received = Array.from(
    { length: 120 },
    (_, index) => new Rep({ _id: `r${index}`, name: `Rep ${index}` }),
  )
  // The faulty one is in the first batch, and must still be counted below.
  Object.assign(received[3]!, { identifier: "three" })
  await reps.saveRepsToRealm(received)
  expect((await reps.getRepsFromRealm()).length).toBe(120)
  expect(db.list("Permissions")).toHaveLength(120)
  // Matches "Rep 11" and "Rep 110" to "Rep 119".
  expect(await reps.searchReps("REP 11")).toHaveLength(11)
  expect(await reps.searchReps("١١")).toHaveLength((await reps.searchReps("11")).length)

  expect([await reps.delete(), await reps.deletePermissions()]).toEqual([true, true])
  expect(await reps.getRepsFromRealm()).toEqual([])
})
