import { convertPrice, signed } from "../../../utils"

/** An amount in thousandths. Nothing stays nothing, so that the eye finds what moved. */
export const figure = (value = 0) => (value === 0 ? "0" : signed(convertPrice(value)))
