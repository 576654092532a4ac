import { files } from "../platform/files"
import { fileToDataUri, lightAddressOf } from "./files"

test("two pictures that end alike are shown from their own files", async () => {
  const white = "A".repeat(400)
  const drawn = { "/one.jpg": "one", "/two.jpg": "two" }
  jest
    .spyOn(files, "readAsBase64")
    .mockImplementation(async (path) => `${white}${drawn[path as keyof typeof drawn]}${white}`)
  const [one, two] = [await fileToDataUri("/one.jpg"), await fileToDataUri("/two.jpg")]
  expect([one, two].map(lightAddressOf)).toEqual(["file:///one.jpg", "file:///two.jpg"])
})
