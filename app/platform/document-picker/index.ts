import { getDocumentAsync } from "expo-document-picker"

const mediaTypes = {
  csv: "text/csv",
  doc: "application/msword",
  docx: "application/vnd.openxmlformats-officedocument.wordprocessingml.document",
  images: "image/*",
  pdf: "application/pdf",
  ppt: "application/vnd.ms-powerpoint",
  pptx: "application/vnd.openxmlformats-officedocument.presentationml.presentation",
  xls: "application/vnd.ms-excel",
  xlsx: "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet",
}

export type DocumentKind = keyof typeof mediaTypes

export type PickedDocument = {
  /** A copy of the application's own, so that it can be read whatever it came from. */
  uri: string
  name: string
  /** Its media type, such as "application/pdf". */
  type: string
  size?: number
}

/** Lets the person choose one file. Nothing comes back when he thinks better of it. */
export const pickDocument = async (kinds: readonly DocumentKind[]): Promise<PickedDocument | undefined> => {
  const { assets } = await getDocumentAsync({ type: kinds.map((kind) => mediaTypes[kind]) })
  if (!assets?.[0]) return undefined
  const { uri, name, mimeType = "", size } = assets[0]
  return { uri, name, type: mimeType, size }
}
