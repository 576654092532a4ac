export { RetailExecutionScreen } from "./retail-execution-screen"
