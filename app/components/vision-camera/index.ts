export { CaptureButton } from "./capture-button"
export { MediaView } from "./media-view"
export { VisionCamera } from "./vision-camera"
