/**
 * Reads a list or an object that was stored as JSON. Where the text can't be read, or holds something else,
 * the answer is `empty`: one broken field mustn't make the whole record unreadable.
 */
export const readKept = <Value extends object>(text: string | null | undefined, empty: Value): Value => {
  try {
    const value = JSON.parse(text || "null")
    const isMeant = typeof value === "object" && value && Array.isArray(value) === Array.isArray(empty)
    return isMeant ? value : empty
  } catch {
    return empty
  }
}
