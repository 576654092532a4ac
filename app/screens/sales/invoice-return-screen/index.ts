export { InvoiceReturnScreen } from "./invoice-return-screen"
