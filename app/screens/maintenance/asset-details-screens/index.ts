export { AssetDetailsScreen } from "./asset-details-screen"
export { AssetUnitDetailsScreen } from "./asset-unit-details-screen"
