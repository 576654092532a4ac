export { CaptureButton } from "./capture-button"
export { MediaView } from "./media-view"
export { type CameraResult, VisionCamera } from "./vision-camera"
