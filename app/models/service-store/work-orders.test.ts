import { filterDataSections } from "./work-orders"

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
