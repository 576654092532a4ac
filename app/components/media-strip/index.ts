export { MediaStrip } from "./media-strip"
