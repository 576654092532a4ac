export { QuantityStepper, quantityText } from "./quantity-stepper"
export { useReadable } from "./use-readable"
