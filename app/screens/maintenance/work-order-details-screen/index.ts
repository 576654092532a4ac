export { WorkOrderDetailsScreen } from "./work-order-details-screen"
