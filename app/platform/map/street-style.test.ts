import { inLanguage } from "./street-style"

const names = [
  ["get", "name:ar"],
  ["get", "name_ar"],
  ["get", "name"],
  ["get", "name_en"],
]

test.each([
  { field: "{name_en}", shown: ["coalesce", ...names] },
  { field: ["concat", ["get", "name:latin"], "\n", ["get", "name:nonlatin"]], shown: ["coalesce", ...names] },
  { field: "{ref}", shown: "{ref}" },
  { field: undefined, shown: undefined },
])("a label that shows $field", ({ field, shown }) => {
  const layout = { "text-field": field as string, "text-size": 12 }
  const { layers } = inLanguage(
    { version: 8, sources: {}, layers: [{ id: "places", type: "symbol", source: "osm", layout }] },
    "ar",
  )
  expect(layers[0]?.layout).toEqual({ "text-field": shown, "text-size": 12 })
})
