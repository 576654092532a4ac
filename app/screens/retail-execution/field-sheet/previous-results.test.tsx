/*
 * Draws two previous results of a list field and checks that the id of a known option appears as
 * the option's name, while a value that matches no option appears as it is.
 */
import { render, screen } from "@testing-library/react-native"
import { OpenEntries, type Source } from "./open-entries"
import { PreviousResults, previousResultsOf } from "./previous-results"

test("a choice that was made before is told by its name, as it is in its field", () => {
  const brand = { _id: "brand", name: "Brand", type: "List", show_previous_result: true }
  const sources = [{ source_id: "65f0a1", source_name: "Ours" }]
  const definition = { fields: [{ ...brand, sources }] } as unknown as Source["values"][number]
  const entries = new OpenEntries(definition, [{ ...definition, uuid: "1" }])
  // The results are given as arrays here. Stored as JSON text, they would be read the same way.
  const results = ["65f0a1", "Theirs"].map((found) => ({ field: "brand", result: [found], time: 1 }))
  const [card] = entries.cards
  const source = { previous_results: results } as unknown as Source
  render(
    <PreviousResults
      entries={entries}
      card={card!}
      results={previousResultsOf(source, card)}
      onClose={() => {}}
    />,
  )
  expect(screen.getByText("Ours")).toBeOnTheScreen()
  expect(screen.getByText("Theirs")).toBeOnTheScreen()
})
