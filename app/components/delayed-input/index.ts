export { DelayedInput } from "./delayed-input"
