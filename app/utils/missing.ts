const mark = "not-on-phone"

/**
 * What is thrown where a record or a choice isn't there. Reports name it; people are told in their own words, by
 * `readableFailure`. The mark stands in the message because wrapped failures keep nothing else.
 */
export const missing = (what: string) => new Error(`${mark}: ${what}`)

export const isMissing = (message: string) => message.includes(mark)
