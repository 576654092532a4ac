import { showAlert } from "../platform/alert"
import { filterDataSections, handleOpenLink } from "./work-orders"

jest.mock("../platform/alert", () => ({ showAlert: jest.fn() }))

test("details leave out what says nothing", () => {
  const rows = [
    { id: "name", value: "Cooler" },
    { id: "empty", value: "" },
    { id: "none", value: 0 },
    { id: "no assets", value: "0 assets", navigate: false },
    { id: "asset", value: "1 asset", navigate: true },
  ]
  const kept = filterDataSections([{ title: "Work", data: rows }, { data: rows.slice(1, 4) }])
  expect(kept).toEqual([{ title: "Work", data: [rows[0], rows[4]] }])
})

test("a link that nothing can open is told", async () => {
  await handleOpenLink("https://media.example/manual.pdf")
  expect(showAlert).not.toHaveBeenCalled()
  await handleOpenLink("cad:drawing")
  expect(showAlert).toHaveBeenCalledWith("", "Don't know how to open this URL: cad:drawing")
})
