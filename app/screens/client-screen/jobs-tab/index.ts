export { Jobs } from "./jobs"
