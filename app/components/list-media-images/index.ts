export { ListMediaImages } from "./list-media-images"
export type { MediaItem } from "./media-item"
