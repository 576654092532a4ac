export { InvoiceChartScreen } from "./invoice-chart-screen"
