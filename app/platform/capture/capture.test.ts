import { PixelRatio, Platform } from "react-native"
import { captureJpeg } from "."

/** What the phone's painter makes of a size: on Android pixels, on an iPhone points of its screen. */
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
