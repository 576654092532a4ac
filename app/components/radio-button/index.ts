export { RadioButton, RadioMark } from "./radio-button"
