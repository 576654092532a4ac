/*
 * Checks which content a text shows, when it is cut, and how its styles combine.
 */
import { render, screen } from "@testing-library/react-native"
import { StyleSheet } from "react-native"
import { color } from "../../theme"
import { Text, type TextProps } from "./text"

// The cut case has 13 characters: the first 12 stay, its own full stop goes, and three dots
// follow. With exactly 12 nothing is cut. A number has no length to compare, so it stays whole.
test.each<{ title: string; props: TextProps; shown: string }>([
  { title: "a key wins over a text", props: { tx: "common.back", text: "Home" }, shown: "Back" },
  { title: "a text wins over the children", props: { text: "Home", children: "Street" }, shown: "Home" },
  { title: "an empty text leaves the children", props: { text: "", children: "Street" }, shown: "Street" },
  {
    title: "a longer text is cut",
    props: { text: "Al-Nour Mart.", maxLength: 12 },
    shown: "Al-Nour Mart...",
  },
  {
    title: "a text of the full length stays",
    props: { text: "Al-Nour Mart", maxLength: 12 },
    shown: "Al-Nour Mart",
  },
  { title: "a number is never cut", props: { children: 12345, maxLength: 2 }, shown: "12345" },
])("$title", ({ props, shown }) => {
  render(<Text {...props} />)
  expect(screen.getByText(shown)).toBeOnTheScreen()
})

// The cast gets the object past the type check, as wrongly typed data would at run time.
test("an object that came where a text belongs leaves its place empty", () => {
  render(<Text testID="text">{{ name: "Street" } as never}</Text>)
  expect(screen.getByTestId("text")).toHaveTextContent("")
})

// The size goes from the preset's 24 over 16 to 20, while the colour from the first style survives
// because the second names none.
test("later styles win, and earlier ones keep what they alone say", () => {
  render(
    <Text
      preset="header"
      text="Products"
      style={[{ fontSize: 16, color: color.danger }, { fontSize: 20 }]}
    />,
  )
  const style = StyleSheet.flatten(screen.getByText("Products").props.style)
  expect(style).toMatchObject({ fontSize: 20, color: color.danger })
})
