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

// The first that fits wins.
const fileIcons: [part: string, icon: string, color: string][] = [
  ["pdf", "file-pdf", "#dc2626"],
  ["doc", "file-word", "#2563eb"],
  ["csv", "file-csv", "#16a34a"],
  ["ppt", "file-powerpoint", "#ea580c"],
  ["xls", "file-excel", "#15803d"],
]

export const fileIconOf = ({ media_type, type }: MediaItem) => {
  const kind = `${media_type}/${type}`
  const [, name, color] = fileIcons.find(([part]) => kind.includes(part)) ?? ["", "file-alt", "#6b7280"]
  return { name, color, type: "FontAwesome5" satisfies IconType } as const
}
