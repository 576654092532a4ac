export { TextInputSearch } from "./text-input-search"
export { useSearchIn } from "./use-search-in"
