import { File } from "expo-file-system"
import { Platform } from "react-native"

const isEnd = ([first, second]: Uint8Array) => first === 0xff && second === 0xd9

/** Fails for an incomplete picture: when storage is full, Android writes a part without an error. */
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
