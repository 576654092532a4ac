import { fireEvent, render, screen } from "@testing-library/react-native"
import { Text } from "../../components/text"
import { ChoiceList, choiceOf } from "./choice-list"

const pump = { _id: "1", name: "Pump", local_name: "مضخة" }
const oven = { _id: "2", name: "Oven", local_name: null }

test.each(["pump", "مضخ"])(
  "who types %s finds the machine, whichever of its names he sees",
  async (typed) => {
    render(
      <ChoiceList
        title="Assets"
        choices={[pump, oven].map(choiceOf)}
        chosen={[]}
        renderChoice={({ label }) => <Text>{label}</Text>}
      />,
    )
    fireEvent.changeText(screen.getByRole("searchbox"), typed)
    expect(screen.queryByText("Oven")).toBeNull()
    expect(screen.getByText("Pump")).toBeTruthy()
  },
)
