/*
 * Checks the search box inside a small parent that holds the text, as a list screen would.
 */
import { fireEvent, render, screen } from "@testing-library/react-native"
import { useState } from "react"
import { TextInputSearch } from "."

const List = ({ ask }: { ask: (text: string) => void }) => {
  const [text, setText] = useState("")
  // Records the text of every render, so the expected list below also proves that the blank alone
  // caused no further search.
  ask(text)
  return <TextInputSearch placeholder="Search" value={text} onChangeText={setText} />
}

test("the blank after a suggested word stays in the field and isn't searched for", () => {
  const asked: string[] = []
  render(<List ask={(text) => asked.push(text)} />)
  const field = screen.getByPlaceholderText("Search")
  fireEvent.changeText(field, "Café ")
  expect(field).toHaveProp("value", "Café ")
  fireEvent.changeText(field, "Café Noir")
  fireEvent.press(screen.getByLabelText("Clear"))
  expect(field).toHaveProp("value", "")
  // The first entry comes from mounting, the last from the clear button.
  expect(asked).toEqual(["", "Café", "Café Noir", ""])
})
