import { captureRef } from "react-native-view-shot"
import { directBrackets } from "./brackets"
import { objectAddress } from "./object-address"
import type { CaptureJpeg } from "./types"

export const captureJpeg: CaptureJpeg = async (view, { quality = 0.9, size } = {}) => {
  const restore = view.current && directBrackets(view.current as unknown as HTMLElement)
  // The painter copies the view before it waits for anything.
  const painting = captureRef(view, { format: "jpg", result: "data-uri", quality, ...size })
  restore?.()
  return objectAddress(await painting)
}

/** Gives back what a picture takes, once nobody shows it any more. */
export const releaseCapture = (address: string) => URL.revokeObjectURL(address)
