export { Loading } from "./loading"
export { useLasting } from "./use-lasting"
