import { readNumber, roundPrice } from "../../../utils"

/** The typed amount in whole thousandths. An invalid or negative one becomes 0, which can't be paid. */
export const readAmount = (text: string) => {
  const amount = roundPrice(readNumber(text))
  return Number.isFinite(amount) ? Math.max(amount, 0) : 0
}
