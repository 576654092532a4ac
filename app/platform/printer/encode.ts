import Encoder from "@point-of-sale/receipt-printer-encoder"
import type { Connection, Picture, Pixels } from "./types"

// A line feed after each picture would leave gaps between the strips of a receipt.
const encoder = () =>
  new Encoder({ language: "esc-pos", columns: 48, imageMode: "raster", feedAfterBlock: false })

/**
 * Grey up to this value is printed black, which keeps small letters and thin lines whole. Shades made of
 * single dots would suit photos better, but break up both.
 */
const lightestInk = 170

const rowsAtOnce = 256

/** Prints pictures below each other, without a gap. Each is opened when its turn comes. */
export const printPictures = async (
  { write }: Pick<Connection, "write">,
  pictures: readonly (() => Picture | Promise<Picture>)[],
) => {
  await write(encoder().initialize().encode())
  for (const open of pictures) {
    const { height, rows } = await open()
    for (let top = 0; top < height; top += rowsAtOnce) {
      const strip = await rows(top, Math.min(rowsAtOnce, height - top))
      await write(encoder().image(strip, strip.width, strip.height, "threshold", lightestInk).encode())
    }
  }
  // Feeds the paper past the edge where it is torn off. A printer without a cutter ignores the cut.
  await write(encoder().newline(4).cut().encode())
}

/** A frame as wide as receipts, for the test page: its sides are missing if the paper is narrower. */
export const ruler = (width: number): Picture => {
  const [height, line, step] = [96, 4, 48]
  const isInk = (x: number, y: number) =>
    Math.min(x, y, width - 1 - x, height - 1 - y) < line || (y > height / 2 && x % step < line)
  return {
    width,
    height,
    async rows(top, count): Promise<Pixels> {
      const data = new Uint8ClampedArray(width * count * 4).fill(255)
      for (let place = 0; place < width * count; place++)
        if (isInk(place % width, top + Math.floor(place / width))) data.fill(0, place * 4, place * 4 + 3)
      return { width, height: count, data }
    },
  }
}
