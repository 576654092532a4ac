export { Photo } from "./photo"
export { useShownAddress } from "./use-shown-address"
