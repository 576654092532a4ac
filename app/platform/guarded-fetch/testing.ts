import { URL } from "node:url"
import { DeviceEventEmitter, NativeModules } from "react-native"

const { fetch } = globalThis

/** Like Android's HTTP client: follows the redirect of a write with a GET. */
const follow = async (method: string, address: string, init: RequestInit): Promise<Response> => {
  const answer = await fetch(address, { ...init, method, redirect: "manual" })
  const place = answer.headers.get("location")
  return place ? follow("GET", new URL(place, address).href, { ...init, body: undefined }) : answer
}

/** For each request, whether cookies are sent. */
export const cookies: boolean[] = []

const sendRequest = async (
  ...[method, address, id, headers, body, , , , withCredentials]: [
    ...[method: string, address: string, id: number, headers: [string, string][], body?: { string?: string }],
    ...[responseType: string, isIncremental: boolean, timeout: number, withCredentials: boolean],
  ]
) => {
  cookies.push(withCredentials)
  const tell = (event: string, ...values: unknown[]) => DeviceEventEmitter.emit(event, [id, ...values])
  const answer = await follow(method, address, { headers, body: body?.string })
  const content = Buffer.from(await answer.arrayBuffer())
  // Android's client reports an address in its own spelling.
  const { href } = new URL(answer.url)
  tell("didReceiveNetworkResponse", answer.status, Object.fromEntries(answer.headers), href)
  tell("didReceiveNetworkData", content.toString("base64"))
  tell("didCompleteNetworkResponse")
}

/** React Native's own `fetch`, which phones have, above a stand-in for Android's part of it. */
export const phoneFetch = (): typeof fetch => {
  Object.assign(NativeModules.Networking, { sendRequest })
  // biome-ignore lint/suspicious/noReactNativeDeepImports: a phone's start makes it global, a test's doesn't
  globalThis.XMLHttpRequest = require("react-native/Libraries/Network/XMLHttpRequest").default
  return require("whatwg-fetch").fetch
}
