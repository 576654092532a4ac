import { readNumber, roundPrice } from "../../../utils"

/** The amount that a text begins with, in whole thousandths. A text without one, or with one below 0, is 0. */
export const readAmount = (text: string) => {
  const amount = roundPrice(readNumber(text))
  return Number.isFinite(amount) ? Math.max(amount, 0) : 0
}
