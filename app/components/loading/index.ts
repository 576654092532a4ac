export { Loading } from "./loading"
export { useLasting, useStuck } from "./use-lasting"
export { useLoading } from "./use-loading"
