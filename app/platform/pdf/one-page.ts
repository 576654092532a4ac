/** The size that a JPEG states itself, in pixels: the size that was asked for may have been rounded. */
const sizeOf = (jpeg: Uint8Array) => {
  const numberAt = (place: number) => ((jpeg[place] ?? 0) << 8) | (jpeg[place + 1] ?? 0)
  // After the first two bytes come segments: a mark of two bytes, the length, the content.
  for (let place = 2; place < jpeg.length; place += 2 + numberAt(place + 2)) {
    const mark = numberAt(place)
    if (mark >= 0xffc0 && mark <= 0xffc2) return { height: numberAt(place + 5), width: numberAt(place + 7) }
  }
  throw new Error("This picture is no JPEG")
}

/** The longest page that readers show, in points. */
const longestPage = 14_400

/** A PDF of one page with pictures below each other, one point a pixel. The pictures go in just as they are. */
export const onePage = (jpegs: readonly Uint8Array[]) => {
  const pictures = jpegs.map((bytes) => ({ bytes, ...sizeOf(bytes) }))
  const height = pictures.reduce((sum, picture) => sum + picture.height, 0)
  const width = Math.max(1, ...pictures.map((picture) => picture.width))
  const scale = Math.min(1, longestPage / height)

  const encoder = new TextEncoder()
  const parts: Uint8Array[] = []
  let length = 0
  const add = (part: string | Uint8Array) => {
    const bytes = typeof part === "string" ? encoder.encode(part) : part
    parts.push(bytes)
    length += bytes.length
  }
  const starts: number[] = []
  const addObject = (entries: string, stream?: string | Uint8Array) => {
    starts.push(length)
    add(`${starts.length} 0 obj\n<<${entries}${stream ? `/Length ${stream.length}` : ""}>>\n`)
    if (!stream) return add("endobj\n")
    add("stream\n")
    add(stream)
    add("\nendstream\nendobj\n")
  }

  const firstPicture = 5
  let below = height
  const drawn = pictures.map((picture, index) => {
    below -= picture.height
    return `q ${picture.width} 0 0 ${picture.height} 0 ${below} cm /P${index} Do Q`
  })
  const names = pictures.map((_, index) => `/P${index} ${firstPicture + index} 0 R`).join("")

  add("%PDF-1.4\n")
  addObject("/Type/Catalog/Pages 2 0 R")
  addObject("/Type/Pages/Kids[3 0 R]/Count 1")
  addObject(
    `/Type/Page/Parent 2 0 R/MediaBox[0 0 ${width * scale} ${height * scale}]/Contents 4 0 R/Resources<</XObject<<${names}>>>>`,
  )
  addObject("", `${scale} 0 0 ${scale} 0 0 cm\n${drawn.join("\n")}`)
  for (const picture of pictures) {
    const size = `/Width ${picture.width}/Height ${picture.height}`
    addObject(
      `/Type/XObject/Subtype/Image${size}/ColorSpace/DeviceRGB/BitsPerComponent 8/Filter/DCTDecode`,
      picture.bytes,
    )
  }
  const table = starts.map((start) => `${`${start}`.padStart(10, "0")} 00000 n \n`).join("")
  const count = starts.length + 1
  add(
    `xref\n0 ${count}\n0000000000 65535 f \n${table}trailer\n<</Size ${count}/Root 1 0 R>>\nstartxref\n${length}\n%%EOF\n`,
  )

  const file = new Uint8Array(length)
  let place = 0
  for (const part of parts) {
    file.set(part, place)
    place += part.length
  }
  return file
}
