import { convertPrice, signed } from "../../../utils"

/** An amount in thousandths. Zero has no decimals, so that the other values stand out. */
export const figure = (value = 0) => (value === 0 ? "0" : signed(convertPrice(value)))
