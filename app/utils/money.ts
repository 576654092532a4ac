// An amount is a whole number of thousandths of the currency unit, wherever it is kept or sent.
const thousandths = 1000

// The same marks in both languages, as on the printed documents.
const display = new Intl.NumberFormat("en-US", { minimumFractionDigits: 3, maximumFractionDigits: 3 })

/** In an Arabic line, only Latin letters before a minus keep it on the left of its amount. At the right it passes for a dash. */
const signAfter = (symbol?: string | null) => (/[a-z]/i.test(symbol ?? "") ? "" : "\u200e")

/** The amount with its symbol. What is no number, such as a mark for a missing total, is shown as it stands. */
export const currencyFormat = (amount: number | string | null | undefined, symbol?: string | null) => {
  const value = Number(amount ?? 0)
  const sign = value < 0 ? signAfter(symbol) : ""
  return `${symbol ?? ""} ${sign}${Number.isNaN(value) ? amount : display.format(value / thousandths)}`
}

/** An amount that the phone may not know. Shown as 0.000, it would pass for nothing. */
export const knownAmount = (amount: number | undefined, symbol?: string | null) =>
  amount === undefined ? "–" : currencyFormat(amount, symbol)

/** The amount in units, as a number field shows it. */
export const convertPrice = (amount: number) => (amount / thousandths).toFixed(3)

/** The amount for units that somebody typed. */
export const roundPrice = (units: number) => Math.round(units * thousandths)

/**
 * The number of a document. The count is the stored counter plus one; without a stored counter that isn't a number,
 * and the document is the first of its kind.
 */
export const generateActivitySerialNumber = <Identifier extends string | number>(
  identifier: Identifier,
  count: number,
  prefix: "INV" | "PRO" | "RTN" | "PAY" | "FRM",
) => {
  const known = Number.isFinite(count) ? count : 1
  return { formatted: `${prefix}-${identifier}-${known}`, identifier, count: known }
}

/** Arabic and Persian digits as ASCII digits. Each block holds its ten digits in order. */
export const a2e = (text: string) =>
  text.replace(/[\u0660-\u0669\u06f0-\u06f9]/g, (digit) => `${digit.charCodeAt(0) & 0xf}`)

export const e2a = a2e

/** A number in the form of all others, whatever digits and whatever mark before its decimals a keyboard writes. */
export const plainNumber = (text: string) =>
  a2e(text)
    .replace(/[,\u060c\u066b]/g, ".")
    .trim()

/** A number as it was typed, in the digits of the back office: "1,000" may be a thousand, and "3, 4" two numbers. */
export const numberAsTyped = (text: string) => a2e(text).replaceAll("\u066b", ".").trim()

/**
 * The number that somebody typed. NaN when nothing was typed, and for what is no number as a whole: "1.2.3" isn't 1.2, and
 * whoever sells or counts by it would take another number than the one that stands in the field.
 */
export const readNumber = (text: string) => {
  const plain = plainNumber(text)
  return /^-?(\d+\.?\d*|\.\d+)$/.test(plain) ? Number(plain) : Number.NaN
}

/** Something was typed that is no number. */
export const isUnreadable = (text = "") => text.trim() !== "" && Number.isNaN(readNumber(text))

/**
 * A count or a length as it was typed, in the form of a number: "٢٫٥" is "2.5" and ".5" is "0.5". An empty text stays
 * empty; nothing is answered for what is no number from 0 on.
 */
export const typedAmount = (text: string) => {
  const plain = plainNumber(text)
  return plain === "" || readNumber(plain) >= 0 ? plain.replace(/^\./, "0.") : undefined
}

export const toPositiveNumber = (text: unknown) =>
  typeof text === "string" ? text.replace(/[^0-9.]/g, "") : ""

/** NaN when the text has no digits. */
export const toPositiveInt = (text: unknown) =>
  typeof text === "string" ? Number.parseInt(text.replace(/[^0-9]/g, ""), 10) : Number.NaN
