import { storage } from "../storage"
import { inLanguage } from "./street-style"

test("the streets are fetched once a day, however often the application starts", async () => {
  const send = jest.spyOn(globalThis, "fetch")
  send.mockImplementation(async () => new Response(JSON.stringify({ version: 8, sources: {}, layers: [] })))
  process.env.EXPO_PUBLIC_ORVANTA_MAP_STYLE_URL = "https://map.example/style.json"
  // Each start finds the same storage.
  jest.doMock("../storage", () => ({ storage }))
  // The real module would replace this test's `fetch`.
  jest.doMock("../restart", () => ({}))
  const start = () =>
    jest.isolateModulesAsync(async () => void (await require("./street-style").fetchStreets()))
  await start()
  await start()
  expect(send).toHaveBeenCalledTimes(1)
  jest.useFakeTimers({ now: Date.now() + 86_400_000, doNotFake: ["setTimeout", "clearTimeout"] })
  await start()
  expect(send).toHaveBeenCalledTimes(2)
})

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
