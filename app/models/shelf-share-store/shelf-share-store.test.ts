import Toast from "react-native-toast-message"
import { Api } from "../../services/api"
import { Environment } from "../environment"
import { createRootStore } from "../root-store/root-store"

beforeEach(() => jest.spyOn(Toast, "show").mockImplementation())

test.each([
  { title: "an Arabic number", length: "٢٫٥", total: "10", is: ["2.5", "10"] },
  { title: "a number without its zero", length: ".5", total: "2", is: ["0.5", "2"] },
  { title: "more than the whole shelf", length: "12", total: "10", is: ["10", "10"] },
  { title: "a shelf without a total", length: "5", total: "", is: ["", ""] },
  { title: "less than nothing", length: "-3", total: "10", is: ["", "10"] },
  { title: "a text that only begins with a number", length: "1.2.3", total: "10", is: ["", "10"] },
  { title: "a shelf that turns out shorter", length: "6", total: "10", later: "4", is: ["", "4"] },
  { title: "a shelf that turns out longer", length: "6", total: "10", later: "120", is: ["6", "120"] },
])("$title", ({ length, total, later, is }) => {
  const { shelfShareStore } = createRootStore(new Environment(new Api()))
  shelfShareStore.updateShelfShares([
    { _id: "a", name: "Dairy", shelf_share_length: "", shelf_share_total_length: total },
  ])
  const type = (text: string, kind: "SHELF_SHARE_LENGTH" | "TOTAL_SHELF_SHARE_LENGTH") => {
    for (let end = 1; end <= text.length; end++)
      shelfShareStore.updateInputsValue(text.slice(0, end), "a", kind)
    shelfShareStore.validateInputValue(text, "a", kind)
  }
  type(length, "SHELF_SHARE_LENGTH")
  if (later) type(later, "TOTAL_SHELF_SHARE_LENGTH")
  const [row] = shelfShareStore.shelfShares
  expect([row?.shelf_share_length, row?.shelf_share_total_length]).toEqual(is)
})
