import { ForeignAnswerError } from "../own-answer"
import { isSameAddress } from "./same-address"

/**
 * `fetch` for all requests in an account's name. It sends no cookies: the next account on this phone would
 * send them too. A redirected write fails: it arrives as a GET, whose success would pass for "stored".
 */
export const guardedFetch = async (address: string, init: RequestInit) => {
  const isWrite = (init.method ?? "GET") !== "GET"
  const redirect = isWrite ? "error" : "follow"
  const response = await fetch(address, { ...init, credentials: "omit", redirect })
  // React Native's `fetch` doesn't know `redirect` and follows.
  if (isWrite && response.url && !isSameAddress(address, response.url)) throw new ForeignAnswerError()
  return response
}
