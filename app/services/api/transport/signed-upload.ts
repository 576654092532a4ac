import { textOf } from "./http-client"
import { withinTime } from "./time-limit"

/** The address takes no file, or no longer. */
export class RefusedUpload extends Error {}

/**
 * Puts a file where a signed address allows it. The storage behind such an address belongs to somebody else, so this
 * doesn't pass the transport: no token goes there.
 */
export async function putSignedUrl(
  address: string,
  body: NonNullable<RequestInit["body"]>,
  headers: Record<string, string> = {},
) {
  const answer = await withinTime(120_000, "Request timed out", async (signal) => {
    const response = await fetch(address, { method: "PUT", headers, body, signal })
    await textOf(response)
    return response
  })
  // Not every server sends a text with its status.
  if (!answer.ok) {
    const Refusal = answer.status < 500 ? RefusedUpload : Error
    throw new Refusal(answer.statusText || `Status ${answer.status}`)
  }
  return answer
}
