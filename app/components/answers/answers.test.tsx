import { render, screen } from "@testing-library/react-native"
import { View } from "react-native"
import type { FormAnswers } from "../../utils/form-answers"
import { AnswerRow, shownAnswers } from "."

test("answers show as they were sent, whoever sent them; kinds without a row take no room", () => {
  const results = [
    { name: "Shelves", type: "number", value: 0 },
    { name: "Clean?", type: "boolean", value: false },
    { name: "Remark", type: "text", value: "" },
    { name: "Wishes", type: "multi_select", value: "Milk,Bread" },
    { name: "Size", type: "list", value: 42 },
    { name: "Nothing", type: "list", value: null },
    { name: "Until", type: "date", value: "2026-01-01" },
    { name: "Photo", type: "photo", value: "https://" },
  ] as FormAnswers
  render(
    <View>
      {shownAnswers(results, []).map((answer) => (
        <AnswerRow key={answer.key} answer={answer} picture={() => null} />
      ))}
    </View>,
  )
  expect(screen.getAllByText(/./).map(({ props }) => props.children)).toEqual([
    ...["Shelves", "0", "Clean?", "NO", "Remark", "-", "Wishes", "• Milk", "• Bread"],
    ...["Size", "• 42", "Nothing", "-"],
  ])
  expect(shownAnswers(null, [])).toEqual([])
})
