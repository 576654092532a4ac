export { SalesTransferLoadUnloadScreen } from "./sales-transfer-load-unload-screen"
export { SalesTransferScreen } from "./sales-transfer-screen"
export { TransferCardDetailsScreen } from "./transfer-card-details-screen"
