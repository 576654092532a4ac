import { type FileKind, fileKindOf } from "../../utils/file-kinds"
import type { IconType } from "../icon"

/** An attachment, as far as the strip knows it. Its screen may keep more in it, which stays as it is. */
export type MediaItem = {
  _id: string
  /** The address of the content. */
  uri?: string
  /** The copy that the back office holds, used when there is no `uri`. */
  thumbnail?: { publicUrl?: string }
  media_type?: string
  type?: string
  name?: string
  /** Epoch milliseconds. */
  time?: number
}

export const addressOf = ({ uri, thumbnail }: MediaItem) => uri || thumbnail?.publicUrl

export const isPicture = ({ media_type, type }: MediaItem) =>
  [media_type, type].some((kind) => kind?.includes("image"))

const word = { name: "file-word", color: "#2563eb" }
const slides = { name: "file-powerpoint", color: "#ea580c" }
const table = { name: "file-excel", color: "#15803d" }
const fileIcons: { readonly [Kind in FileKind]?: { readonly name: string; readonly color: string } } = {
  csv: { name: "file-csv", color: "#16a34a" },
  doc: word,
  docx: word,
  pdf: { name: "file-pdf", color: "#dc2626" },
  ppt: slides,
  pptx: slides,
  xls: table,
  xlsx: table,
}

export const fileIconOf = ({ media_type, type, name }: MediaItem) => {
  const kind = fileKindOf(media_type) ?? fileKindOf(type, name)
  const icon = (kind && fileIcons[kind]) ?? { name: "file-alt", color: "#6b7280" }
  return { ...icon, type: "FontAwesome5" satisfies IconType } as const
}
