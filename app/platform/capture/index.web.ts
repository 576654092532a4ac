import { captureRef } from "react-native-view-shot"
import { objectAddress } from "./object-address"
import type { CaptureJpeg } from "./types"

export const captureJpeg: CaptureJpeg = async (view, { quality = 0.9, size } = {}) =>
  objectAddress(await captureRef(view, { format: "jpg", result: "data-uri", quality, ...size }))

/** Gives back what a picture takes, once nobody shows it any more. */
export const releaseCapture = (address: string) => URL.revokeObjectURL(address)
