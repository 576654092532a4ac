export { NetworkInfo } from "./network-info"
