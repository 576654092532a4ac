export { SingleFormHistoryDetails } from "./single-form-history-details"
