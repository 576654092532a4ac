export { ExecutionList } from "./execution-list"
export { DoneDot, Dot, ExecutionRow } from "./execution-row"
export { useWayBack } from "./use-way-back"
