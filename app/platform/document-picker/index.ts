import { getDocumentAsync } from "expo-document-picker"
import { manipulateAsync, SaveFormat } from "expo-image-manipulator"
import { Platform } from "react-native"
import { type FileKind, fileKindOf, mediaTypes } from "../../utils/file-kinds"
import { wholeJpeg } from "../files/whole-jpeg"
import { askOtherApp } from "../other-apps"

export type PickedDocument = {
  /** The address of the application's own copy, which can be read wherever the file came from. */
  uri: string
  name: string
  /** Its media type, such as "application/pdf". */
  type: string
  size?: number
}

/** Converts an iPhone's HEIC picture, which few other devices can show. */
const asJpeg = async (uri: string, name: string): Promise<PickedDocument> => {
  const saved = await manipulateAsync(uri, [], { format: SaveFormat.JPEG, compress: 0.9 })
  return { uri: wholeJpeg(saved.uri), name: name.replace(/\.hei[cf]$/i, ".jpg"), type: "image/jpeg" }
}

/** An iPhone's browser opens the file picker only while it handles the press, not after a wait. */
export const opensWithinPress = Platform.OS === "web"

/** Lets the representative choose one file. Undefined when the choice was cancelled. */
export const pickDocument = async (kinds: readonly FileKind[]): Promise<PickedDocument | undefined> => {
  const { assets } = await askOtherApp(() =>
    getDocumentAsync({ type: kinds.map((kind) => mediaTypes[kind]) }),
  )
  if (!assets?.[0]) return undefined
  const { uri, name, mimeType, size } = assets[0]
  const kind = fileKindOf(mimeType, name)
  // The upload treats a file without a type as a picture.
  const type = mimeType || (kind ? mediaTypes[kind] : "application/octet-stream")
  const picked = { uri, name, type, size }
  if (!/^image\/hei[cf]|\.hei[cf]$/i.test(mimeType || name)) return picked
  // Most browsers can't read such a picture: attach it as it is.
  return asJpeg(uri, name).catch(() => picked)
}
