/*
 * Runs the conditions built from a filter against a test database and checks which requests come
 * back.
 */
import { database } from "../../../database/records"
import { openTestDatabase } from "../../../database/testing"
import { ServiceHelper } from "../../../helpers/service-helper"
import { conditionsOf } from "./work-requests-filters-screen"

beforeAll(async () => {
  await openTestDatabase()
  const request = (_id: string, asset: string, client: string) => ({
    ...{ _id, name: _id, status: "pending", client: { _id: client, name: client } },
    assets: [{ _id: asset, name: asset }],
  })
  // Light shares the cooler with door but not the client, and leak shares the client but neither
  // chosen asset. If the kinds were joined by OR, the third case below would return all four.
  database().saveAll("WorkRequest", [
    request("door", "cooler", "Noor"),
    request("noise", "freezer", "Noor"),
    request("leak", "oven", "Noor"),
    request("light", "cooler", "Petra"),
  ])
})

// An empty list counts as no choice, so `assets: []` adds no condition and Petra alone decides.
test.each<{ filter: Parameters<typeof conditionsOf>[0]; found: string[] }>([
  { filter: {}, found: ["door", "noise", "leak", "light"] },
  { filter: { client: ["Petra"], assets: [] }, found: ["light"] },
  { filter: { assets: ["cooler", "freezer"], client: ["Noor"] }, found: ["door", "noise"] },
  { filter: { assets: ["cooler"], asset_units: ["fan"] }, found: [] },
])(
  "$filter finds the requests that name one of the chosen records of each kind",
  async ({ filter, found }) => {
    const requests = await new ServiceHelper().getWorkRequestsFromRealm(...conditionsOf(filter))
    expect(requests.map(({ _id }) => _id).sort()).toEqual(found.sort())
  },
)
