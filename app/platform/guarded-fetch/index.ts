import { ForeignAnswerError } from "../own-answer"
import { isSameAddress } from "./same-address"

/**
 * `fetch` for everything that is sent in an account's name. No cookies: the next account on this phone would send them,
 * too. And a redirected write fails: it arrives as a GET, whose good answer would pass for "stored".
 */
export const guardedFetch = async (address: string, init: RequestInit) => {
  const isWrite = (init.method ?? "GET") !== "GET"
  const redirect = isWrite ? "error" : "follow"
  const response = await fetch(address, { ...init, credentials: "omit", redirect })
  // React Native's `fetch` doesn't know `redirect` and follows.
  if (isWrite && response.url && !isSameAddress(address, response.url)) throw new ForeignAnswerError()
  return response
}
