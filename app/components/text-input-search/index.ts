export { TextInputSearch } from "./text-input-search"
