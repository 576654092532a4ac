import { env } from "../../../env"

/**
 * Writes that wait in the queue when they fail, and the type under which they wait. The first row that fits counts:
 * "workorder-request" stands before "workorder", "asset-unit" before "asset".
 */
const storable: readonly (readonly [part: string, type: string, method?: string])[] = [
  ["/visit", "start_visit", "post"],
  ["feedback/options", "feedback"],
  ["/visit", "end_visit", "put"],
  ["activity/note", "note"],
  ["activity-note", "note"],
  ["activity/form", "form"],
  ["activity-form-result", "form"],
  ["activity-task", "before_after"],
  ["activity-photo", "photo"],
  ["activity-audit", "audit"],
  ["activity-checkout-display", "checkout"],
  ["activity-secondary-display", "secondary"],
  ["activity-availability", "availability"],
  ["activity-shelfshare", "self_share"],
  ["proforma", "proforma"],
  ["fullinvoices", "fullinvoices"],
  ["payments", "payments"],
  ["events-log", "events-log"],
  ["reminders", "reminders"],
  ["activity-item-status", "activity-item-status"],
  ["activity-storecheck", "activity-storecheck"],
  ["workorder-request", "workorder-request", "post"],
  ["asset-unit", "asset-unit", "post"],
  ["asset", "asset", "post"],
  ["workorder", "create-workorder", "post"],
  ["workorder", "update-workorder", "put"],
  ["comments-thread", "comments-thread", "post"],
]

/** The queue's type of a write, or nothing for one that isn't kept. Takes the method in lower case. */
export const detectIfRequestShouldBeStored = (url: string, method: string) => {
  // A company's own address may hold such words, too: "https://visits.example/sales".
  const base = [env.VURODEZI_URL, env.API_URL].find((address) => address && url.startsWith(address)) ?? ""
  const path = url.slice(base.length)
  return storable.find(([part, , only]) => path.includes(part) && (!only || only === method))?.[1]
}
