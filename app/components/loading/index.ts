export { Loading } from "./loading"
export { useLasting } from "./use-lasting"
export { useLoading } from "./use-loading"
