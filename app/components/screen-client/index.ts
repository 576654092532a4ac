export { isAboutAnother, useScreenClient, useSelection } from "./use-screen-client"
export { useScreenInvoice } from "./use-screen-invoice"
