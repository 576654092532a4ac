import { env } from "../../../env"
import { detectIfRequestShouldBeStored } from "./storable-requests"

test.each([
  ["post", "/workorder-request", "workorder-request"],
  ["put", "/workorder-request/w1", "update-workorder"],
  ["post", "/asset-unit", "asset-unit"],
  ["post", "/asset", "asset"],
  ["put", "/asset/a1", undefined],
  ["patch", "/visit", undefined],
  ["patch", "/activity-shelfshare", "self_share"],
  ["post", "/api/v2/activity/note/comment/n1", "note"],
  ["post", "/api/v2/activity/photo/comment/p1", undefined],
  ["post", "/client?validateOnly=true", undefined],
])("%s %s waits as %s", (method, path, type) => {
  expect(detectIfRequestShouldBeStored(`https://sales.example${path}`, method)).toBe(type)
})

test("a company's own address says nothing about a request", () => {
  globalThis.orvantaSettings = { backOffice: "https://visits.example/payments" }
  const typeOf = (path: string) => detectIfRequestShouldBeStored(`${env.VURODEZI_URL}${path}`, "post")
  expect([typeOf("/client?validateOnly=true"), typeOf("/asset")]).toEqual([undefined, "asset"])
  globalThis.orvantaSettings = undefined
})
