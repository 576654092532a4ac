export { Loading } from "./loading"
export { useLasting, useStuck } from "./use-lasting"
export { useFetching, useLoading } from "./use-loading"
