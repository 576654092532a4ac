import type { FileKind } from "../../utils/file-kinds"

/** The icon of each kind of file, as a name of "FontAwesome5". */
export const fileGlyphs = {
  csv: "file-csv",
  doc: "file-word",
  docx: "file-word",
  pdf: "file-pdf",
  ppt: "file-powerpoint",
  pptx: "file-powerpoint",
  xls: "file-excel",
  xlsx: "file-excel",
} as const satisfies Record<Exclude<FileKind, "images">, string>
