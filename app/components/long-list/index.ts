export { LongList } from "./long-list"
export { useFromTop } from "./use-from-top"
