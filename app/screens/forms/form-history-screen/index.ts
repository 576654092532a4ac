export { FormHistoryDetailsScreen } from "./form-history-details-screen"
export { FormHistoryScreen } from "./form-history-screen"
