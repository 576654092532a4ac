import type { OpenPicture } from "../types"

export const openPicture: OpenPicture = async (base64, width) => {
  const bitmap = await createImageBitmap(await (await fetch(`data:image/jpeg;base64,${base64}`)).blob())
  const height = Math.round((bitmap.height * width) / bitmap.width)
  return {
    width,
    height,
    async rows(top, count) {
      const canvas = new OffscreenCanvas(width, count).getContext("2d")
      if (!canvas) throw new Error("The browser has no canvas to spare")
      canvas.drawImage(bitmap, 0, -top, width, height)
      return { width, height: count, data: canvas.getImageData(0, 0, width, count).data }
    },
  }
}
