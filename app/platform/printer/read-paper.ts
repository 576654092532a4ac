const [lf, esc, gs, fs] = [0x0a, 0x1b, 0x1d, 0x1c]
/** An empty line, in dots. */
const lineHeight = 30

/** Turns the bytes for a printer into the picture that would be on the paper, up to the cut. */
export const readPaper = (bytes: Uint8Array) => {
  const at = (place: number) => bytes[place] ?? 0
  const rows: Uint8Array[] = []
  for (let place = 0; place < bytes.length; ) {
    const [command, kind] = [at(place), at(place + 1)]
    if (command === gs && kind === 0x76) {
      // A picture, one bit a dot.
      const [rowBytes, height] = [at(place + 4) + 256 * at(place + 5), at(place + 6) + 256 * at(place + 7)]
      const start = place + 8
      for (let row = 0; row < height; row++)
        rows.push(bytes.subarray(start + row * rowBytes, start + (row + 1) * rowBytes))
      place = start + height * rowBytes
    } else if (command === gs && kind === 0x56) break
    else if (command === lf) {
      for (let row = 0; row < lineHeight; row++) rows.push(new Uint8Array())
      place += 1
    } else if (command === esc) place += kind === 0x40 ? 2 : 3
    else if (command === fs) place += 2
    else place += 1
  }
  const width = 8 * Math.max(1, ...rows.map(({ length }) => length))
  const data = new Uint8ClampedArray(width * rows.length * 4).fill(255)
  for (const [top, row] of rows.entries())
    for (let x = 0; x < row.length * 8; x++)
      if ((row[x >> 3] ?? 0) & (0x80 >> (x & 7)))
        data.fill(0, (top * width + x) * 4, (top * width + x) * 4 + 3)
  return { width, height: rows.length, data }
}
