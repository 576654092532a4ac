import { captureRef, releaseCapture } from "react-native-view-shot"
import type { CaptureJpeg } from "./types"

export { releaseCapture }

export const captureJpeg: CaptureJpeg = (view, { quality = 0.9, size, name } = {}) =>
  captureRef(view, { format: "jpg", result: "tmpfile", quality, fileName: name, ...size })
