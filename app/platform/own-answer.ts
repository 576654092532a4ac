/*
 * On the way between the phone and the back office, others can answer in its place: a public network that wants a
 * sign-in first, a company's filter, a proxy. What they say with a good status isn't stored anywhere, and what they
 * forbid the back office has never seen.
 */

/** What many servers send by themselves where nobody has given them anything to say. */
const statusWords = /^(ok|created|accepted|no content|unauthorized)$/i

/** The back office answers in JSON, or with no more than its status. Whatever else comes is not from there. */
export function readAnswer(text: string): { isOwn: boolean; data: unknown } {
  if (!text || statusWords.test(text)) return { isOwn: true, data: undefined }
  try {
    return { isOwn: true, data: JSON.parse(text) }
  } catch {
    return { isOwn: false, data: text }
  }
}

/** An answer that isn't the back office's own. It is treated as if nobody had answered. */
export class ForeignAnswerError extends Error {
  constructor() {
    super("Somebody else answered in place of the back office")
  }
}

/** The last three come from gateways, while the back office is busy or away. It may have done the work all the same. */
const passing = [401, 408, 429, 502, 503, 504]

/** Whether somebody, be it the back office or one on the way, has said no, and not merely for the moment. */
export const isLastingNo = (status = 0) => status >= 400 && !passing.includes(status)

/** Whether a failure may lie in the request itself, rather than in the moment or in somebody on the way. */
export const isItsOwnFault = (status = 0, data: unknown) =>
  isLastingNo(status) && (status >= 500 || typeof data !== "string")

/** Whether the back office has read a request and will never take it as it is. What passes by itself is no refusal. */
export const isRefusal = (status: number, data: unknown) =>
  status >= 400 && status < 500 && !passing.includes(status) && typeof data === "object" && data !== null
