/*
 * Takes in uploaded files, keeps their bytes in memory and serves them, and draws pictures and
 * PDFs for names that nobody uploaded. An image arrives whole as a data URL, or a file comes in
 * two steps: `registerFile` stores a media row and answers two addresses, then `storeFile` takes
 * the bytes. Both addresses end in the same name, the key in `files`. `sendFile` looks there first
 * and only then turns to `made`.
 */
import { crc32, deflateSync } from "node:zlib"
import { list, rowOf, whole } from "../answers"
import { type Call, HERE, Reply, type Route, refuse } from "../call"
import { records, text } from "../json"
import { dice } from "../seed/random"

/** Files that phones have uploaded, by name. Like those of a media service, they are read without a token. */
const files = new Map<string, { bytes: Buffer; type: string }>()

/**
 * `sendPicture` is a const further down, so it is called inside an arrow function; the handlers
 * named directly are function declarations, which exist from the start.
 */
export const mediaRoutes: Route[] = [
  ["POST /media/v1/media/images/upload", uploadImage, { open: true }],
  ["POST /sales/media-storage", registerFile],
  ["GET /sales/media-storage", list("media")],
  [
    "GET /sales/media",
    ({ world }) =>
      whole(world.tables.products.slice().flatMap(({ assigned_media }) => records(assigned_media))),
  ],
  [
    "POST /sales/quick-convert-to-pdf",
    (call) => call.world.tables.conversions.put({ ...call.body, state: "pending" }),
  ],
  ["GET /sales/quick-convert-to-pdf/:id", convert],
  ["PUT /signed-upload/:id", storeFile, { open: true }],
  ["GET /files/:name", sendFile, { open: true }],
  ["GET /media/placeholder/:size/:colour", ({ params }) => sendPicture(text(params.colour)), { open: true }],
]

function uploadImage({ body }: Call) {
  // `data:image/png;base64,AAAA` gives the type `image/png` and the content `AAAA`. Cutting six
  // characters off the type leaves `png` as the file's ending.
  const [, type, content] = /^data:(image\/[\w+.-]+);base64,(.+)$/s.exec(text(body.image)) ?? []
  if (!type || !content) throw refuse("This is no image")
  const name = `upload-${files.size + 1}.${type.slice(6)}`
  files.set(name, { bytes: Buffer.from(content, "base64"), type })
  return { photo: `${HERE}/files/${name}` }
}

/** The first half of an upload: the phone then sends the bytes to `signedUrl`. */
function registerFile({ world, query }: Call) {
  const row = world.tables.media.put({
    name: query.file_name,
    media_type: query.mediaType,
    mime_type: query.mime_type,
    contentType: query.contentType,
    thumbnails: [],
  })
  // The row is stored first because its `_id` is part of the name. The namespace keeps worlds
  // apart, as they share one map.
  const address = `${HERE}/files/${world.namespace}-${row._id}`
  const signedUrl = `${HERE}/signed-upload/${world.namespace}-${row._id}`
  return { ...world.tables.media.put({ _id: row._id, publicUrl: address }), signedUrl }
}

/** The first request finds the conversion pending, the next one completed. */
function convert(call: Call) {
  const conversion = rowOf(call, "conversions")
  const print_media = {
    publicUrl: `${HERE}/files/document-${conversion._id}.pdf`,
    mime_type: "application/pdf",
  }
  // The answer is the row read before this change, so it lags one request behind. The PDF it names
  // isn't stored: `made` draws it on demand.
  call.world.tables.conversions.put({ _id: conversion._id, state: "completed", print_media })
  return conversion
}

function storeFile({ params, headers, bytes }: Call) {
  files.set(text(params.id), { bytes, type: text(headers["content-type"]) })
  return {}
}

function sendFile({ params }: Call) {
  const name = text(params.name)
  const file = files.get(name) ?? made(name)
  if (!file) throw refuse("There is no such file", 404)
  return new Reply(200, file.bytes, { "Content-Type": file.type, "Cache-Control": "max-age=3600" })
}

const sendPicture = (name: string) => new Reply(200, picture(name), { "Content-Type": "image/png" })

/** Makes the picture or PDF that a seeded record refers to. */
function made(name: string) {
  if (/\.png$/i.test(name)) return { bytes: picture(name), type: "image/png" }
  if (name.endsWith(".pdf")) return { bytes: leaflet(name), type: "application/pdf" }
  return undefined
}

/** A PDF with one page, which shows the file's name. */
function leaflet(name: string) {
  // Brackets and backslashes have a meaning inside a PDF string, so they are taken out of the
  // name.
  const words = `BT /F1 24 Tf 60 740 Td (${name.replace(/[()\\]/g, "")}) Tj ET`
  const parts = [
    "<</Type/Catalog/Pages 2 0 R>>",
    "<</Type/Pages/Kids[3 0 R]/Count 1>>",
    "<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents 4 0 R/Resources<</Font<</F1 5 0 R>>>>>>",
    `<</Length ${words.length}>>stream\n${words}\nendstream`,
    "<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>",
  ].map((part, index) => `${index + 1} 0 obj${part}endobj\n`)
  // The header line `%PDF-1.4` and its line break take 9 bytes, so object 1 starts at 9. It is 43
  // long, so object 2 starts at 52. Lengths in characters serve as byte offsets only because the
  // file is written as latin1, one byte for each.
  const starts = parts.map((_, index) => 9 + parts.slice(0, index).join("").length)
  const table = starts.map((start) => `${String(start).padStart(10, "0")} 00000 n \n`)
  const index = 9 + parts.join("").length
  const end = `xref\n0 6\n0000000000 65535 f \n${table.join("")}trailer<</Size 6/Root 1 0 R>>\nstartxref\n${index}\n%%EOF`
  return Buffer.from(`%PDF-1.4\n${parts.join("")}${end}`, "latin1")
}

/** The shape drawn for each kind of picture: whether a point (-1 to 1, y downwards) belongs to it. */
const figures: Record<string, (x: number, y: number) => boolean> = {
  person: (x, y) => Math.hypot(x, y + 0.25) < 0.28 || Math.hypot(x, (y - 0.75) * 0.9) < 0.55,
  shop: (x, y) =>
    (Math.abs(x) < 0.6 && y > -0.1 && y < 0.6 && (x < 0.1 || x > 0.4)) ||
    (Math.abs(x) < 0.75 && y > -0.5 && y < -0.2),
  product: (x, y) =>
    (Math.abs(x) < 0.35 && y > -0.3 && y < 0.7) || (Math.abs(x) < 0.18 && y > -0.65 && y < -0.36),
}
const disc = (x: number, y: number) => Math.hypot(x, y) < 0.6

/** A simple picture for any name, each on a colour of its own. */
function picture(name: string) {
  const size = 240
  const number = [...name].reduce((sum, letter) => sum * 31 + letter.charCodeAt(0), 7) % 100_000
  const colour = [0, 1, 2].map((part) => 70 + Math.floor(dice(number, part) * 130))
  // `shop-12.png` draws the shop; `shop.png` has no hyphen, so its first part is unknown and it
  // gets the disc.
  const isDrawn = figures[name.split("-")[0]!] ?? disc
  const lines = Array.from({ length: size }, (_, line) => {
    const pixels = Array.from({ length: size }, (_, place) => {
      // Says how far a pixel goes towards white. A colour part of 100 becomes 216 inside the
      // figure and 131 on the top line; the background darkens downwards.
      const light = isDrawn((place / size) * 2 - 1, (line / size) * 2 - 1) ? 0.75 : 0.2 - (line / size) * 0.2
      return colour.map((part) => Math.floor(part + (255 - part) * light))
    })
    // A PNG line begins with its filter type; 0 leaves the pixels as they are.
    return [0, ...pixels.flat()]
  })
  // Only the last byte of width and height is filled, so `size` must stay below 256.
  const header = Buffer.from([0, 0, 0, size, 0, 0, 0, size, 8, 2, 0, 0, 0])
  const parts = [chunk("IHDR", header), chunk("IDAT", deflateSync(Buffer.from(lines.flat()))), chunk("IEND")]
  return Buffer.concat([Buffer.from("\x89PNG\r\n\x1a\n", "latin1"), ...parts])
}

const chunk = (type: string, content = Buffer.alloc(0)) => {
  const body = Buffer.concat([Buffer.from(type), content])
  const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)]
  // The length covers the content alone, the checksum also the type.
  length.writeUInt32BE(content.length)
  check.writeUInt32BE(crc32(body))
  return Buffer.concat([length, body, check])
}
