import { locale } from "../platform/locale"
import { a2e } from "./money"

type Name = string | null | undefined
/**
 * A record's name in the language of the screen: records carry one for Arabic beside their own. Where it has only one, that
 * is better than none, and so it is where somebody only typed a blank.
 */
export const renderName = (name: Name, localName?: Name) =>
  (locale.isRTL && localName?.trim()) || name || localName || ""

export const capitalize = (value: unknown) =>
  typeof value === "string" ? value.charAt(0).toUpperCase() + value.slice(1) : ""

/** What a record is found by: whoever reads one of its names may know the other. */
export const bothNames = ({ name, local_name }: { readonly name?: Name; readonly local_name?: Name }) =>
  `${name ?? ""}${local_name ?? ""}`

/** With the apostrophe that everybody has on his keyboard, and not the one that an iPhone makes of it. */
export const straight = (text: string) => text.replace(/[\u2018\u2019]/g, "'")

/** Marks of direction, which other applications put around a number that is copied there. Nobody sees them. */
const invisible = /[\u200b\u200e\u200f\u202a-\u202e\u2060-\u2069]/g

/** What somebody looks for, as records are written: with the digits of codes, whatever his keyboard has. */
export const sought = (text: string) => straight(a2e(text)).replace(invisible, "")

/** A text as searches compare it, in small letters. */
export const searchable = (text: string) => sought(text).toLowerCase()

/**
 * A code, a number or an address as the back office compares it: in its digits, and without the blank that a keyboard adds to
 * what it has suggested.
 */
export const plainCode = (text: string) => a2e(text).replace(invisible, "").trim()

export const searchTermInValue = (value: Name, term: string) =>
  searchable(value ?? "").includes(searchable(term).trim())

/**
 * The question for the records with a typed text in one of these fields, also where that stands in the digits of another
 * keyboard.
 */
export const containing = (text: string, ...fields: readonly string[]) => {
  const ways = [...new Set([text, sought(text)])]
  const tests = fields.flatMap((field) => ways.map((_, index) => `${field} CONTAINS[c] $${index}`))
  return [tests.join(" OR "), ...ways] as const
}

export const checkIfArabicText = (text: string) => /[\u0600-\u06ff]/.test(text)

/** The text as printed lines of so many characters; null when there is nothing to print. */
const linesOf = (length: number) => {
  const line = new RegExp(`.{1,${length}}`, "gu")
  return (text: string): string[] | null => text.match(line)
}
export const normalSentance = linesOf(60)
export const lowSentance = linesOf(87)

/**
 * A name, an amount or a date inside a sentence: whatever it is written in, neither it nor what stands around it changes
 * places. Blanks without width keep the marks from its words, which a browser would otherwise paint letter by letter.
 */
export const isolated = (text: string | number) => `\u2068\u200b${text}\u200b\u2069`

/** A telephone number, a date or a span of time, which an Arabic sentence around it would otherwise reorder. */
export const leftToRight = (text: string) => `\u2066${text}\u2069`

/** A line that begins with a number or a word of the other script. By itself, it would take that one's direction. */
export const inReadingDirection = (text: string) => `${locale.isRTL ? "\u200f" : ""}${text}`

/** A figure by itself. Below zero, its minus would stand on the other side of an Arabic line. */
export const signed = (value: string | number) =>
  `${value}`.startsWith("-") ? leftToRight(`${value}`) : `${value}`
