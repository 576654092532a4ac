export { Hideable } from "./hideable"
