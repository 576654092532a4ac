export { VisitTimer } from "./visit-timer"
