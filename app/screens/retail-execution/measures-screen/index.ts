export { AmountField } from "./amount-field"
export { MeasuresScreen } from "./measures-screen"
