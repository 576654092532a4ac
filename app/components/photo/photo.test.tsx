import { render } from "@testing-library/react-native"
import { Image } from "expo-image"
import { Photo } from "."

test("a row that a list uses again doesn't go on showing the former picture while, or because, its own can't be had", () => {
  const view = render(<Photo address="https://company/butter.jpg" />)
  const keyNow = () => view.UNSAFE_getByType(Image).props.recyclingKey
  const before = keyNow()
  view.rerender(<Photo address="https://company/labneh.jpg" />)
  // The view clears itself where one key takes the place of another.
  expect([before, keyNow()].every(Boolean)).toBe(true)
  expect(keyNow()).not.toBe(before)
})
