import { a2e, roundPrice } from "../../../utils"

/** What was typed on any keyboard, with the digits and the point of a price. */
export const withLatinDigits = (text: string) => a2e(text).replace("\u066b", ".")

/** The amount that a text begins with, in whole thousandths. A text without one, or with one below 0, is 0. */
export const readAmount = (text: string) => {
  const amount = roundPrice(Number.parseFloat(withLatinDigits(text)))
  return Number.isFinite(amount) ? Math.max(amount, 0) : 0
}
