/**
 * A list or an object that was kept as JSON. A text that can't be read, or that holds something else, is as good as none: it
 * mustn't cost what is read along with it.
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
