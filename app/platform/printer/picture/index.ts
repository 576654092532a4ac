import { randomUUID } from "expo-crypto"
import { File, Paths } from "expo-file-system"
import { loadImage } from "react-native-nitro-image"
import type { OpenPicture } from "../types"

export const openPicture: OpenPicture = async (base64, width) => {
  const file = new File(Paths.cache, `${randomUUID()}.jpg`)
  file.write(base64, { encoding: "base64" })
  try {
    const full = await loadImage({ filePath: file.uri })
    const height = Math.round((full.height * width) / full.width)
    const scaled = full.width === width ? full : await full.resizeAsync(width, height)
    return {
      width,
      height,
      async rows(top, count) {
        const strip = await scaled.cropAsync(0, top, width, top + count)
        const { buffer } = await strip.toRawPixelDataAsync()
        strip.dispose()
        return { width, height: count, data: new Uint8ClampedArray(buffer) }
      },
    }
  } finally {
    file.delete()
  }
}
