/*
 * Checks how `PhotoGrid` tells a double tap from two deletions, with a mocked clock in place of
 * waiting.
 */
import { fireEvent, render, screen } from "@testing-library/react-native"
import { useState } from "react"
import { translate } from "../../i18n"
import { PhotoGrid } from "."

/**
 * Really removes the photo, so that the second one moves to index 0, under the same button.
 */
const Shelf = () => {
  const [photos, setPhotos] = useState(["data:image/png;base64,1", "data:image/png;base64,2"])
  return (
    <PhotoGrid
      titleTx="PlanogramScreen.actualPhotos"
      photos={photos}
      most={30}
      onAdd={() => {}}
      onRemove={(index) => setPhotos(photos.filter((_, place) => place !== index))}
    />
  )
}

test("a double tap deletes one photo, not also the one that moves into its place", () => {
  const now = jest.spyOn(Date, "now").mockReturnValue(10_000)
  render(<Shelf />)
  const deletions = () => screen.getAllByLabelText(translate("common.delete"))
  fireEvent.press(deletions()[0]!)
  // Only 200 ms after the first press, so this one is ignored and a photo remains.
  now.mockReturnValue(10_200)
  fireEvent.press(deletions()[0]!)
  expect(deletions()).toHaveLength(1)
  // A full second after the first press, which makes it a deletion of its own.
  now.mockReturnValue(11_000)
  fireEvent.press(deletions()[0]!)
  expect(screen.queryAllByLabelText(translate("common.delete"))).toHaveLength(0)
})

test("photos can be deleted after the clock was put right, by however much it had been ahead", () => {
  const now = jest.spyOn(Date, "now").mockReturnValue(90_000_000)
  render(<Shelf />)
  const deletions = () => screen.queryAllByLabelText(translate("common.delete"))
  fireEvent.press(deletions()[0]!)
  // The time since the last press is now negative, at -89,990,000 ms, and must not pass for a
  // quick second press.
  now.mockReturnValue(10_000)
  fireEvent.press(deletions()[0]!)
  expect(deletions()).toHaveLength(0)
})
