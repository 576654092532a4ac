import { act, fireEvent, render, screen } from "@testing-library/react-native"
import { translate } from "../../i18n"
import { files } from "../../platform/files"
import { MediaView } from "./media-view"

const calls: string[] = []
beforeEach(() => calls.splice(0))

const confirm = (kept: Promise<string>) => {
  jest.spyOn(files, "move").mockReturnValue(kept)
  const review = render(
    <MediaView
      path="/photo.jpg"
      withDrawing={false}
      reCapture={() => calls.push("again")}
      handleCapturePress={(address) => calls.push(address)}
      onClose={() => calls.push("close")}
    />,
  )
  fireEvent(screen.getByTestId("photo", { includeHiddenElements: true }), "loadEnd")
  // A double press: the second one comes before the button has rendered again.
  act(() => {
    const button = screen.getByLabelText(translate("common.confirm"))
    for (let press = 0; press < 2; press++) fireEvent.press(button)
  })
  return review
}

test("a confirmed photo is handed on once, before the review closes", async () => {
  confirm(Promise.resolve("file:///photo.jpeg"))
  await act(async () => {})
  expect(calls).toEqual([expect.stringMatching(/^kept:.+\.jpeg$/), "close"])
})

test("a photo that can't be kept is handed on to nobody, and can be taken again", async () => {
  confirm(Promise.reject(new Error("The storage is full")))
  await act(async () => {})
  fireEvent.press(screen.getByLabelText(translate("camera.retake")))
  expect(calls).toEqual(["again"])
})

test("who closes the review meanwhile doesn't get the photo any more", async () => {
  confirm(Promise.resolve("file:///photo.jpeg")).unmount()
  await act(async () => {})
  expect(calls).toEqual([])
})
