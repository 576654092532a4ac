export { CreditDisabled } from "./credit-disabled"
