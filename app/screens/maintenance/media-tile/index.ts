export { _renderMediaContentByType } from "./media-tile"
