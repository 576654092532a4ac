export { isOfAnotherClient, useScreenClient } from "./use-screen-client"
export { useScreenInvoice } from "./use-screen-invoice"
