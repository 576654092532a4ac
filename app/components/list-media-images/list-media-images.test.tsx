import { act, fireEvent, render, screen, waitFor } from "@testing-library/react-native"
import Toast from "react-native-toast-message"
import { translate } from "../../i18n"
import * as picker from "../../platform/document-picker"
import { files } from "../../platform/files"
import { sleep } from "../../utils/device"
import { dataAddressOf } from "../../utils/kept-files"
import { ListMediaImages, type MediaItem } from "."

jest.mock("../../platform/document-picker", () => ({
  __esModule: true,
  pickDocument: jest.fn(),
  opensWithinPress: false,
}))
jest.mock("../../utils/device", () => ({ ...jest.requireActual("../../utils/device"), sleep: jest.fn() }))

const photos: MediaItem[] = ["one", "two", "three"].map((_id) => ({
  _id,
  uri: `https://media.example/${_id}.jpg`,
  media_type: "image",
}))
const shown = () => screen.queryAllByLabelText(translate("camera.photo")).length

const move = jest.spyOn(files, "move")
const pickFile = async (uri: string) => {
  jest.mocked(sleep).mockResolvedValue(undefined)
  jest.mocked(picker.pickDocument).mockResolvedValue({ uri, name: "prices.pdf", type: "application/pdf" })
  fireEvent.press(screen.getByText(translate("workRequests.takePicture")))
  fireEvent.press(screen.getByText(translate("workRequests.uploadFilesImages")))
  await waitFor(() => expect(move).toHaveBeenLastCalledWith(uri, expect.stringMatching(/\.pdf$/), "kept"))
  await act(() => move.mock.results.at(-1)?.value.catch(() => {}))
}

test("a picked file becomes the application's own; one that can't be had reaches nobody", async () => {
  const file = await files.download("data:application/pdf;base64,JVBERg==", "prices.pdf")
  const [onChange, onDocumentPicker] = [jest.fn(), jest.fn()]
  render(
    <ListMediaImages
      media={photos}
      allowFromGallery
      onChange={onChange}
      onDocumentPicker={onDocumentPicker}
    />,
  )
  await pickFile(file)
  const [[item]] = onDocumentPicker.mock.calls
  expect(item).toMatchObject({ name: "prices.pdf", type: "application/pdf" })
  expect(onChange.mock.calls).toEqual([[[...photos, item]]])
  expect(await dataAddressOf(item.uri)).toMatch(/JVBERg==$/)

  await pickFile(`${file}.missing`)
  expect(onChange).toHaveBeenCalledTimes(1)
  expect(onDocumentPicker).toHaveBeenCalledTimes(1)
})

test("a file that the phone offers and can't read isn't passed over in silence", async () => {
  const tell = jest.spyOn(Toast, "show")
  jest.mocked(picker.pickDocument).mockRejectedValueOnce(new Error("No space left on device"))
  render(<ListMediaImages media={photos} allowFromGallery />)
  fireEvent.press(screen.getByText(translate("workRequests.takePicture")))
  fireEvent.press(screen.getByText(translate("workRequests.uploadFilesImages")))
  const text1 = translate("startFailure.full")
  await waitFor(() => expect(tell).toHaveBeenCalledWith(expect.objectContaining({ text1 })))
})

test("where the files may only open within the press, they don't wait for the sheet", async () => {
  const place = jest.replaceProperty(picker, "opensWithinPress", true)
  jest.mocked(picker.pickDocument).mockClear().mockResolvedValue(undefined)
  render(<ListMediaImages media={photos} allowFromGallery />)
  fireEvent.press(screen.getByText(translate("workRequests.takePicture")))
  fireEvent.press(screen.getByText(translate("workRequests.uploadFilesImages")))
  expect(picker.pickDocument).toHaveBeenCalledTimes(1)
  await waitFor(() => expect(screen.queryByText(translate("workRequests.uploadFilesImages"))).toBeNull())
  place.restore()
})

test("a double tap deletes one photo, not also the one that moves into its place", () => {
  const onChange = jest.fn()
  render(<ListMediaImages media={photos} onChange={onChange} />)
  fireEvent.press(screen.getAllByLabelText(translate("common.delete"))[0]!)
  fireEvent.press(screen.getAllByLabelText(translate("common.delete"))[0]!)
  expect(onChange).toHaveBeenCalledTimes(1)
  expect(shown()).toBe(2)
})

test("a deleted photo goes at once, and comes back when its screen kept it", () => {
  const onDeleteMedia = jest.fn()
  const { rerender } = render(<ListMediaImages media={photos} onDeleteMedia={onDeleteMedia} />)
  fireEvent.press(screen.getAllByLabelText(translate("common.delete"))[1]!)
  expect(onDeleteMedia).toHaveBeenCalledWith("two")
  expect(shown()).toBe(2)

  rerender(<ListMediaImages media={photos.map((photo) => ({ ...photo, time: 1 }))} />)
  expect(shown()).toBe(2)
  rerender(<ListMediaImages media={[...photos, { ...photos[0]!, _id: "four" }]} />)
  expect(shown()).toBe(4)
})
