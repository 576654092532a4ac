export { RetailExecutionFields } from "./retail-execution-fields"
export { answerOf, choices, sideOf } from "./rows"
