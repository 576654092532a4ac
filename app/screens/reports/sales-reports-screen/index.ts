export { SalesReportsScreen } from "./sales-reports-screen"
