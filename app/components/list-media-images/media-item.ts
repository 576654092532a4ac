import { fileKindOf } from "../../utils/file-kinds"
import { fileGlyphs, type IconType } from "../icon"

/** An attachment. Further fields that the screen adds are kept. */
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

const tints = {
  "file-csv": "#16a34a",
  "file-excel": "#15803d",
  "file-pdf": "#dc2626",
  "file-powerpoint": "#ea580c",
  "file-word": "#2563eb",
}

export const fileIconOf = ({ media_type, type, name: fileName }: MediaItem) => {
  const kind = fileKindOf(media_type) ?? fileKindOf(type, fileName)
  const name = kind && kind !== "images" ? fileGlyphs[kind] : undefined
  const icon = name ? { name, color: tints[name] } : { name: "file-alt", color: "#6b7280" }
  return { ...icon, type: "FontAwesome5" satisfies IconType } as const
}
