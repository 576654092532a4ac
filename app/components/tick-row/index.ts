export { TickRow } from "./tick-row"
