/** What can be attached beside photos, with the media type that phones and browsers give such a file. */
export const mediaTypes = {
  csv: "text/csv",
  doc: "application/msword",
  docx: "application/vnd.openxmlformats-officedocument.wordprocessingml.document",
  images: "image/*",
  pdf: "application/pdf",
  ppt: "application/vnd.ms-powerpoint",
  pptx: "application/vnd.openxmlformats-officedocument.presentationml.presentation",
  xls: "application/vnd.ms-excel",
  xlsx: "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet",
} as const

export type FileKind = keyof typeof mediaTypes

export const allowedMediaTypes = Object.keys(mediaTypes) as FileKind[]

/**
 * The kind of a file, from its media type, from the kind itself, or from the ending of its name, since some
 * phones call every file "application/octet-stream". Only whole types are compared: all newer office types
 * contain "officedocument".
 */
export const fileKindOf = (type?: string | null, name?: string | null) => {
  const given = type?.toLowerCase()
  const ending = name?.toLowerCase().split(".").at(-1)
  return (
    allowedMediaTypes.find((kind) => given === mediaTypes[kind] || given === kind) ??
    allowedMediaTypes.find((kind) => kind !== "images" && ending === kind)
  )
}
