import { captureRef } from "react-native-view-shot"
import { directBrackets } from "./brackets"
import { objectAddress } from "./object-address"
import type { CaptureJpeg } from "./types"

export const captureJpeg: CaptureJpeg = async (view, { quality = 0.9, size } = {}) => {
  const restore = view.current && directBrackets(view.current as unknown as HTMLElement)
  // `captureRef` copies the view before it first waits, so the brackets can be restored at once.
  const painting = captureRef(view, { format: "jpg", result: "data-uri", quality, ...size })
  restore?.()
  return objectAddress(await painting)
}

/** Frees the memory of a picture that is no longer shown. */
export const releaseCapture = (address: string) => URL.revokeObjectURL(address)
