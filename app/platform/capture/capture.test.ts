import { PixelRatio, Platform } from "react-native"
import { captureJpeg } from "."

jest.mock("expo-file-system", () => ({
  File: jest.fn((mockAddress: string) => {
    const end = mockAddress.startsWith("0") ? [] : [0xff, 0xd9]
    const open = () => ({ size: end.length, offset: 0, readBytes: () => new Uint8Array(end), close() {} })
    return { open, delete: jest.fn() }
  }),
}))

/** How a phone reads the size: Android in pixels, an iPhone in points of its screen. */
jest.mock("react-native-view-shot", () => ({
  captureRef: async (_view: unknown, { width, height }: { width: number; height: number }) => {
    const phone = require("react-native")
    const pixels = phone.Platform.OS === "ios" ? phone.PixelRatio.get() : 1
    return `${Math.ceil(width * pixels)} × ${Math.ceil(height * pixels)}`
  },
}))

test.each(["android", "ios"] as const)(
  "a picture has the pixels that were asked for (%s)",
  async (system) => {
    jest.replaceProperty(Platform, "OS", system as "ios")
    jest.spyOn(PixelRatio, "get").mockReturnValue(3)
    expect(await captureJpeg({ current: null }, { size: { width: 576, height: 1500 } })).toBe("576 × 1500")
  },
)

test("a picture for which an Android phone has no room fails, and doesn't arrive empty", async () => {
  jest.replaceProperty(Platform, "OS", "android" as "ios")
  const capturing = captureJpeg({ current: null }, { size: { width: 0, height: 0 } })
  await expect(capturing).rejects.toThrow("No space left on device")
})
