export { PhotoGrid } from "./photo-grid"
export { PhotoTile } from "./photo-tile"
export { UploadOverlay } from "./upload-overlay"
