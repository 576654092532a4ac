export { CheckoutDisplayScreen, SecondaryDisplayScreen } from "./display-screens"
