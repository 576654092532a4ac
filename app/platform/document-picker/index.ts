import { getDocumentAsync } from "expo-document-picker"
import { type FileKind, fileKindOf, mediaTypes } from "../../utils/file-kinds"

export type PickedDocument = {
  /** A copy of the application's own, so that it can be read whatever it came from. */
  uri: string
  name: string
  /** Its media type, such as "application/pdf". */
  type: string
  size?: number
}

/** Lets the person choose one file. Nothing comes back when he thinks better of it. */
export const pickDocument = async (kinds: readonly FileKind[]): Promise<PickedDocument | undefined> => {
  const { assets } = await getDocumentAsync({ type: kinds.map((kind) => mediaTypes[kind]) })
  if (!assets?.[0]) return undefined
  const { uri, name, mimeType, size } = assets[0]
  const kind = fileKindOf(mimeType, name)
  // A file without a type would be taken for a picture.
  return { uri, name, type: mimeType || (kind ? mediaTypes[kind] : "application/octet-stream"), size }
}
