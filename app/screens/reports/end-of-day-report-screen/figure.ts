import { convertPrice, leftToRight } from "../../../utils"

/** An amount in thousandths. Nothing stays nothing, so that the eye finds what moved. */
export const figure = (value = 0) => {
  if (value === 0) return `${value}`
  // In an Arabic table, a minus would change to the other side.
  return value < 0 ? leftToRight(convertPrice(value)) : convertPrice(value)
}
