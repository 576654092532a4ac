export { RetailExecutionSourcesScreen } from "./retail-execution-sources-screen"
