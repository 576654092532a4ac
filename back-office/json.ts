/** A JSON object of a request or an answer. Phones can send anything: read it with the functions below. */
export type Json = Record<string, unknown>

export const text = (value: unknown) => (value === undefined || value === null ? "" : String(value))
export const number = (value: unknown) => Number(value) || 0
export const record = (value: unknown): Json =>
  value !== null && typeof value === "object" && !Array.isArray(value) ? (value as Json) : {}
export const items = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
export const records = (value: unknown) => items(value).map(record)

/** The id of a reference, which comes as the bare id or as the record itself. */
export const idOf = (value: unknown) => text(record(value)._id ?? value)
