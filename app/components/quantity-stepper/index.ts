export { QuantityStepper, quantityText } from "./quantity-stepper"
