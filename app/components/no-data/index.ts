export { NoData, noDataPresets } from "./no-data"
