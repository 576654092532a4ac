export { useEndOfVisit } from "./use-end-of-visit"
