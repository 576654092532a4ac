export { RetailExecutionGroupsScreen } from "./retail-execution-groups-screen"
