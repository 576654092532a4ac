import { getDocumentAsync } from "expo-document-picker"
import { pickDocument } from "."

jest.mock("expo-document-picker", () => ({ getDocumentAsync: jest.fn() }))
jest.mock("../files/whole-jpeg", () => ({ wholeJpeg: (address: string) => address }))
jest.mock("expo-image-manipulator", () => ({
  SaveFormat: { JPEG: "jpeg" },
  manipulateAsync: async (uri: string, _actions: unknown, { format }: { format: string }) => {
    if (uri === "unreadable") throw new Error("This browser can't show it")
    return { uri: `${uri} as ${format}` }
  },
}))

test.each([
  ["image/heic", "IMG_1.HEIC", { uri: "file as jpeg", name: "IMG_1.jpg", type: "image/jpeg" }],
  ["image/png", "shelf.png", { uri: "file", name: "shelf.png", type: "image/png" }],
])("a picture of the type %s is attached as one that everybody can show", async (mimeType, name, picked) => {
  const asset = { uri: "file", name, mimeType, lastModified: 0 }
  jest.mocked(getDocumentAsync).mockResolvedValue({ canceled: false, assets: [asset] })
  expect(await pickDocument(["images"])).toMatchObject(picked)
})

test("a picture that can't be converted is attached as it is", async () => {
  const asset = { uri: "unreadable", name: "IMG_1.HEIC", mimeType: "image/heic", lastModified: 0 }
  jest.mocked(getDocumentAsync).mockResolvedValue({ canceled: false, assets: [asset] })
  expect(await pickDocument(["images"])).toMatchObject({ uri: "unreadable", type: "image/heic" })
})
