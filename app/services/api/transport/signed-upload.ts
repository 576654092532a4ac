import { fetch } from "expo/fetch"
import { ForeignAnswerError, readAnswer } from "../../../platform/own-answer"
import { extraMsFor, withinTime } from "../../../utils/time-limit"
import { UploadError } from "../upload-error"

/** Whether an answer is the storage's own: empty or in XML. A web page of a proxy can be XML too. */
const isFromStorage = (text: string) =>
  readAnswer(text).isOwn || (/^\s*<\?xml/.test(text) && !/<html/i.test(text))

/**
 * Uploads a file to a signed address. The storage there isn't part of the back office, so this bypasses the
 * transport and sends no token. React Native's own `fetch` would first convert the bytes to text, and block
 * the screen meanwhile.
 */
export async function putSignedUrl(
  address: string,
  body: string | Uint8Array<ArrayBuffer>,
  headers: Record<string, string> = {},
) {
  const limit = 120_000 + extraMsFor(body.length)
  const answer = await withinTime(limit, "Request timed out", async (signal) => {
    const init = { method: "PUT", headers, body, signal }
    const response = await fetch(address, { ...init, credentials: "omit", redirect: "error" })
    const text = await response.text()
    if (response.ok && !isFromStorage(text)) throw new ForeignAnswerError()
    return response
  })
  // Not every server sends a text with its status.
  if (!answer.ok) throw new UploadError(answer.statusText || `Status ${answer.status}`)
  return answer
}
