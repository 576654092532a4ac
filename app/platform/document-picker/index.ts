import { getDocumentAsync } from "expo-document-picker"
import { manipulateAsync, SaveFormat } from "expo-image-manipulator"
import { Platform } from "react-native"
import { type FileKind, fileKindOf, mediaTypes } from "../../utils/file-kinds"
import { wholeJpeg } from "../files/whole-jpeg"
import { askOtherApp } from "../other-apps"

export type PickedDocument = {
  /** A copy of the application's own, so that it can be read whatever it came from. */
  uri: string
  name: string
  /** Its media type, such as "application/pdf". */
  type: string
  size?: number
}

/** The pictures of an iPhone, which hardly anybody else can show. */
const asJpeg = async (uri: string, name: string): Promise<PickedDocument> => {
  const saved = await manipulateAsync(uri, [], { format: SaveFormat.JPEG, compress: 0.9 })
  return { uri: wholeJpeg(saved.uri), name: name.replace(/\.hei[cf]$/i, ".jpg"), type: "image/jpeg" }
}

/** An iPhone's browser refuses to show the files any later than in the press itself. */
export const opensWithinPress = Platform.OS === "web"

/** Lets the person choose one file. Nothing comes back when he thinks better of it. */
export const pickDocument = async (kinds: readonly FileKind[]): Promise<PickedDocument | undefined> => {
  const { assets } = await askOtherApp(() =>
    getDocumentAsync({ type: kinds.map((kind) => mediaTypes[kind]) }),
  )
  if (!assets?.[0]) return undefined
  const { uri, name, mimeType, size } = assets[0]
  const kind = fileKindOf(mimeType, name)
  // A file without a type would be taken for a picture.
  const type = mimeType || (kind ? mediaTypes[kind] : "application/octet-stream")
  const picked = { uri, name, type, size }
  if (!/^image\/hei[cf]|\.hei[cf]$/i.test(mimeType || name)) return picked
  // Where nothing can read such a picture, as in most browsers, it goes as it is.
  return asJpeg(uri, name).catch(() => picked)
}
