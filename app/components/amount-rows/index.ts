export { AmountRows } from "./amount-rows"
