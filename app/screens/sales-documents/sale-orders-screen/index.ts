export { SaleOrderDetailsScreen } from "./sale-order-details-screen"
export { SaleOrdersReportScreen } from "./sale-orders-report-screen"
