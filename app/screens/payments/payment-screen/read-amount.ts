import { readNumber, roundPrice } from "../../../utils"

/** The typed amount in whole thousandths. What is none, or is below 0, is 0: nothing can be paid with it. */
export const readAmount = (text: string) => {
  const amount = roundPrice(readNumber(text))
  return Number.isFinite(amount) ? Math.max(amount, 0) : 0
}
