export { CreateAssetScreen, CreateAssetUnitScreen } from "./create-asset-screens"
export { CreateWorkOrderScreen } from "./create-work-order-screen"
export { CreateWorkRequestScreen } from "./create-work-request-screen"
