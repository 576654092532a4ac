import { guardedFetch } from "../../../platform/guarded-fetch"
import { headerValue } from "../../../platform/header-value"
import { ForeignAnswerError, readAnswer } from "../../../platform/own-answer"
import { TimeLimitError, withinTime } from "../../../utils/time-limit"

export type Method = "get" | "delete" | "post" | "put" | "patch"

/** Absent values aren't sent; lists go out as one `key[]=` pair an element. */
export type Query = Readonly<Record<string, unknown>>

export type HttpRequest = {
  method: Method
  /** A complete address, or a path under the client's base. */
  url: string
  params?: Query
  data?: object
  headers?: Readonly<Record<string, string | undefined>>
  /** In milliseconds; without one the request waits until the platform gives up. */
  timeout?: number
}
export type RequestOptions = Pick<HttpRequest, "params" | "headers" | "timeout">

export type HttpProblem =
  | "CLIENT_ERROR"
  | "SERVER_ERROR"
  | "TIMEOUT_ERROR"
  | "CONNECTION_ERROR"
  | "NETWORK_ERROR"
  | "CANCEL_ERROR"
  | "UNKNOWN_ERROR"

export type HttpResult = {
  /** The status is 200 to 299. */
  ok: boolean
  /** Absent when no answer came. */
  status?: number
  problem: HttpProblem | null
  /** The parsed body. Text, if a failure was answered by a proxy or a network in place of the back office. */
  data?: unknown
  /** The body as it came. */
  text?: string
  headers: Record<string, string>
  /** The request as it was sent, its body as JSON text. Without the headers, since they hold the token. */
  config: Omit<HttpRequest, "data" | "headers"> & { data?: string }
  /** In milliseconds. */
  duration: number
  originalError?: unknown
}

/** Sends a request and always resolves: a failure is a result like any other. */
export async function sendRequest({ data, headers, ...request }: HttpRequest): Promise<HttpResult> {
  const config = { ...request, data: data && JSON.stringify(data) }
  const startedAt = Date.now()
  // After the phone has slept, the time-out is long over, though the server may not be slow. This counts as a
  // network failure, so that the request can be repeated.
  const hasSlept = () => Date.now() - startedAt > (request.timeout ?? 0) + 5000
  const answer = await transfer(config, headers).catch((originalError) => ({
    ok: false,
    // Phones, browsers and Node have different errors for this. What they share is that no answer came.
    problem:
      originalError instanceof TimeLimitError && !hasSlept()
        ? ("TIMEOUT_ERROR" as const)
        : ("NETWORK_ERROR" as const),
    headers: {},
    originalError,
  }))
  return { ...answer, config, duration: Date.now() - startedAt }
}

/**
 * A result as the queue stores and shows it: without the request's body, which the queue has already, and
 * with only the name and message of an error.
 */
export const storableResult = ({ originalError, config, text: _text, ...result }: HttpResult) => ({
  ...result,
  config: { ...config, data: undefined },
  originalError:
    originalError instanceof Error ? { name: originalError.name, message: originalError.message } : undefined,
})

function transfer(
  { method, url, params, data, timeout }: HttpResult["config"],
  headers: HttpRequest["headers"],
) {
  const init = {
    method: method.toUpperCase(),
    headers: headersOf(data, headers),
    body: data,
  }
  return withinTime(timeout, `No answer within ${timeout} ms`, async (signal) => {
    const response = await guardedFetch(withQuery(url, params), { ...init, signal })
    return resultOf(response, await response.text())
  })
}

function resultOf({ ok, status, headers }: Response, text: string) {
  const { isOwn, data } = readAnswer(text)
  if (ok && !isOwn) throw new ForeignAnswerError()
  const answer = { ok, status, data, text, headers: Object.fromEntries(headers.entries()) }
  if (ok) return { ...answer, problem: null }
  return { ...answer, problem: problemOf(status), originalError: new Error(`Answered with status ${status}`) }
}

const problemOf = (status: number): HttpProblem =>
  status >= 500 ? "SERVER_ERROR" : status >= 400 ? "CLIENT_ERROR" : "UNKNOWN_ERROR"

const headersOf = (data: string | undefined, headers: HttpRequest["headers"]) =>
  Object.fromEntries(
    Object.entries({ "Content-Type": data && "application/json", ...headers }).flatMap(([name, value]) =>
      value === undefined ? [] : [[name, headerValue(value)]],
    ),
  )

/** Adds a query behind the one that the address may already have. */
export function withQuery(url: string, query: Query = {}) {
  const pairs = Object.entries(query).flatMap(([key, value]) =>
    Array.isArray(value)
      ? value.map((element) => `${encodeURIComponent(key)}[]=${queryValue(element)}`)
      : value == null
        ? []
        : [`${encodeURIComponent(key)}=${queryValue(value)}`],
  )
  if (!pairs.length) return url
  const joint = !url.includes("?") ? "?" : /[?&]$/.test(url) ? "" : "&"
  return url + joint + pairs.join("&")
}

const queryValue = (value: unknown) =>
  encodeURIComponent(typeof value === "object" ? JSON.stringify(value) : String(value))

type Base = { readonly url: string; readonly commonHeaders: HttpRequest["headers"] }

/** Sends on one base with one default time-out. */
export class HttpClient {
  /** Sends each request. The transport replaces this function with its own. */
  send = sendRequest

  constructor(
    private readonly base: Base,
    readonly timeout: number,
  ) {}

  request(request: HttpRequest) {
    const url = /^https?:/i.test(request.url) ? request.url : this.base.url + request.url
    const headers = { ...this.base.commonHeaders, ...request.headers }
    return this.send({ ...request, url, headers, timeout: request.timeout ?? this.timeout })
  }

  get(url: string, params?: Query, options?: RequestOptions) {
    return this.request({ ...options, method: "get", url, params })
  }
  delete(url: string, params?: Query, options?: RequestOptions) {
    return this.request({ ...options, method: "delete", url, params })
  }
  post(url: string, data?: object, options?: RequestOptions) {
    return this.request({ ...options, method: "post", url, data })
  }
  put(url: string, data?: object, options?: RequestOptions) {
    return this.request({ ...options, method: "put", url, data })
  }
  patch(url: string, data?: object, options?: RequestOptions) {
    return this.request({ ...options, method: "patch", url, data })
  }
}
