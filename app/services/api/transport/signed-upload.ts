import { fetch } from "expo/fetch"
import { ForeignAnswerError, readAnswer } from "../../../platform/own-answer"
import { extraMsFor, withinTime } from "../../../utils/time-limit"
import { UploadError } from "../upload-error"

/** Such a storage answers in XML, if it says anything. A web page can be XML too. */
const isFromStorage = (text: string) =>
  readAnswer(text).isOwn || (/^\s*<\?xml/.test(text) && !/<html/i.test(text))

/**
 * Puts a file where a signed address allows it. The storage behind such an address belongs to somebody else, so this
 * doesn't pass the transport: no token goes there. React Native's own `fetch` would write the bytes out as text first, and a phone
 * takes no touches meanwhile.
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
