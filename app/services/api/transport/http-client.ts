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
  /** The parsed body, or its text where it isn't JSON. */
  data?: unknown
  headers: Record<string, string>
  /** The request as it was sent, its body as JSON text. */
  config: Omit<HttpRequest, "data"> & { data?: string }
  /** In milliseconds. */
  duration: number
  originalError?: unknown
}

/** Sends a request and always resolves: a failure is a result like any other. */
export async function sendRequest(request: HttpRequest): Promise<HttpResult> {
  const { data: body, ...config } = request
  const result: HttpResult = { ok: false, problem: "UNKNOWN_ERROR", headers: {}, config, duration: 0 }
  const startedAt = Date.now()
  try {
    result.config.data = body && JSON.stringify(body)
    Object.assign(result, await transfer(result.config))
  } catch (error) {
    result.originalError = error
  }
  result.duration = Date.now() - startedAt
  return result
}

async function transfer({ method, url, params, headers, data, timeout }: HttpResult["config"]) {
  const abort = new AbortController()
  let timer: ReturnType<typeof setTimeout> | undefined
  // Beside the abort, since not every platform ends a transfer that hangs while its body is read.
  const timedOut = new Promise<Partial<HttpResult>>((resolve) => {
    if (timeout === undefined) return
    timer = setTimeout(() => {
      const originalError = new Error(`No answer within ${timeout} ms`)
      resolve({ problem: "TIMEOUT_ERROR", originalError })
      abort.abort(originalError)
    }, timeout)
  })
  const init = { method: method.toUpperCase(), headers: present(headers), body: data, signal: abort.signal }
  const answered = fetch(withQuery(url, params), init)
    .then(readAnswer)
    .catch(
      // A phone, a browser and Node each word it in their own way; what they share is that no answer came.
      (originalError): Partial<HttpResult> => ({ problem: "NETWORK_ERROR", originalError }),
    )
  try {
    return await Promise.race([answered, timedOut])
  } finally {
    clearTimeout(timer)
  }
}

async function readAnswer(response: Response): Promise<Partial<HttpResult>> {
  const text = await response.text()
  const headers: Record<string, string> = {}
  response.headers.forEach((value, name) => {
    headers[name] = value
  })
  const { ok, status } = response
  return { ok, status, problem: ok ? null : problemOf(status), data: parsed(text), headers }
}

const problemOf = (status: number): HttpProblem =>
  status >= 500 ? "SERVER_ERROR" : status >= 400 ? "CLIENT_ERROR" : "UNKNOWN_ERROR"

/** The value of a JSON text; any other text as it is, and nothing for an empty one. */
export function parsed(text: string): unknown {
  if (!text) return undefined
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

const present = (headers: HttpRequest["headers"] = {}) =>
  Object.fromEntries(Object.entries(headers).filter((entry): entry is [string, string] => entry[1] != null))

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

type Settings = Required<Pick<HttpRequest, "timeout">> & { baseURL: string; headers: HttpRequest["headers"] }

/** Sends on one base with one default time-out. What surrounds each request can be put into `send`. */
export class HttpClient {
  send: (request: HttpRequest) => Promise<HttpResult> = sendRequest

  constructor(readonly settings: Settings) {}

  request(request: HttpRequest) {
    const { baseURL, timeout, headers } = this.settings
    const url = /^https?:\/\//i.test(request.url) ? request.url : baseURL + request.url
    return this.send({
      ...request,
      url,
      timeout: request.timeout ?? timeout,
      headers: { ...headers, ...request.headers },
    })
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
