export { Photo } from "./photo"
export { useReload } from "./use-reload"
export { useShownAddress } from "./use-shown-address"
