import { Environment } from "../../../models/environment"
import { createRootStore } from "../../../models/root-store/root-store"
import { Api } from "../../../services/api"
import { rowsOf } from "./rows"

test("who has split his sales by what none of them has can split them in another way", () => {
  const { reportsStore } = createRootStore(new Environment(new Api()))
  const leadsOn = () => rowsOf(reportsStore, false).some((row) => row.kind === "heading" && row.isBreakdown)
  // Nothing was sold at all.
  expect(leadsOn()).toBe(false)
  reportsStore.updateCategoryType("area")
  expect(leadsOn()).toBe(true)
})
