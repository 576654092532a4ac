import { File } from "expo-file-system"
import { Platform } from "react-native"

const isEnd = ([first, second]: Uint8Array) => first === 0xff && second === 0xd9

/** Android writes half a picture where there is no room for all of it, and tells nobody. */
export const wholeJpeg = (address: string) => {
  if (Platform.OS !== "android") return address
  const file = new File(address)
  const content = file.open()
  try {
    content.offset = Math.max(0, (content.size ?? 0) - 2)
    if (isEnd(content.readBytes(2))) return address
  } finally {
    content.close()
  }
  file.delete()
  throw new Error("No space left on device")
}
