export { WorkRequestDetailsScreen } from "./work-request-details-screen"
