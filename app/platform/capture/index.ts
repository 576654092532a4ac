import { PixelRatio, Platform } from "react-native"
import { captureRef, releaseCapture } from "react-native-view-shot"
import { wholeJpeg } from "../files/whole-jpeg"
import type { CaptureJpeg } from "./types"

export { releaseCapture }

/** An iPhone takes the size in points, and paints as many pixels for each of them as its screen has. */
const inItsUnit = ({ width, height }: { width: number; height: number }) => {
  const pixels = Platform.OS === "ios" ? PixelRatio.get() : 1
  return { width: width / pixels, height: height / pixels }
}

export const captureJpeg: CaptureJpeg = async (view, { quality = 0.9, size, name } = {}) =>
  wholeJpeg(
    await captureRef(view, {
      format: "jpg",
      result: "tmpfile",
      quality,
      fileName: name,
      ...(size && inItsUnit(size)),
    }),
  )
