export { ClientInvoiceDetailsScreen } from "./client-invoice-details-screen"
