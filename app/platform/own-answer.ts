/*
 * Something between the phone and the back office can answer in its place: a public network that requires a
 * sign-in, a company's filter, a proxy. If it reports success, the back office has still stored nothing; if
 * it refuses, the back office has never seen the request.
 */

/** What many servers send by default when an answer has no content. */
const statusWords = /^(ok|created|accepted|no content|unauthorized)$/i

/** The back office answers in JSON, or with nothing but its status. Anything else isn't its own answer. */
export function readAnswer(text: string): { isOwn: boolean; data: unknown } {
  if (!text || statusWords.test(text)) return { isOwn: true, data: undefined }
  try {
    return { isOwn: true, data: JSON.parse(text) }
  } catch {
    return { isOwn: false, data: text }
  }
}

/** An answer that isn't the back office's own. It is treated like no answer at all. */
export class ForeignAnswerError extends Error {
  constructor() {
    super("Somebody else answered in place of the back office")
  }
}

/**
 * Failures that may pass by themselves. The last three come from gateways while the back office is busy or
 * down. It may have done the work all the same.
 */
const passing = [401, 408, 429, 502, 503, 504]

/** Whether the back office, or something on the way to it, has refused, and not only for the moment. */
export const isLastingNo = (status = 0) => status >= 400 && !passing.includes(status)

/** Whether the request itself may be the cause of a failure, and not the moment or something on the way. */
export const isItsOwnFault = (status = 0, data: unknown) =>
  isLastingNo(status) && (status >= 500 || typeof data !== "string")

/**
 * Whether the back office has read a request and will never accept it as it is. A failure that passes by
 * itself is no refusal.
 */
export const isRefusal = (status: number, data: unknown) =>
  status >= 400 && status < 500 && !passing.includes(status) && typeof data === "object" && data !== null
