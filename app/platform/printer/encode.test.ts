import { printPictures } from "./encode"
import { readPaper } from "./read-paper"
import type { Picture, Pixels } from "./types"

/** A diagonal of ink, so that a row that is lost, doubled or moved shows. */
const diagonal = (width: number, height: number): Picture => ({
  width,
  height,
  async rows(top, count): Promise<Pixels> {
    const data = new Uint8ClampedArray(width * count * 4).fill(255)
    for (let row = 0; row < count; row++) {
      const place = (row * width + ((top + row) % width)) * 4
      data.fill(90, place, place + 3)
    }
    return { width, height: count, data }
  },
})

test("pictures come out whole below each other, on paper of any width", async () => {
  const sent: number[] = []
  const connection = { write: async (bytes: Uint8Array) => sent.push(...bytes), close: async () => {} }
  await printPictures(connection, [() => diagonal(203, 600), () => diagonal(203, 16)])

  const { width, data } = readPaper(Uint8Array.from(sent))
  const inkOf = (_: unknown, row: number) =>
    Array.from({ length: width }, (_, x) => x).filter((x) => data[(row * width + x) * 4] === 0)
  const expected = [...Array(600).keys(), ...Array(16).keys()].map((row) => [row % 203])
  expect(expected.map(inkOf)).toEqual(expected)
})
