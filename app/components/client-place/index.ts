export { ClientPlace } from "./client-place"
