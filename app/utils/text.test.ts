import { colorBasedOnAlphabet, statusColor } from "./colors"
import { crossArray, isCloseToRight } from "./lists"
import { capitalize, lowSentance, normalSentance, plainCode, renderName, searchTermInValue } from "./text"

test("a text is cut into lines that fit the paper", () => {
  expect(normalSentance("x".repeat(130))?.map((line) => line.length)).toEqual([60, 60, 10])
  expect(lowSentance("ten chars.\nthe rest\n\n")).toEqual(["ten chars.", "the rest"])
  expect(normalSentance("\n\n")).toBeNull()
})

test("names and terms", () => {
  expect([capitalize("shop"), capitalize("متجر"), capitalize(""), capitalize(5)]).toEqual([
    "Shop",
    "متجر",
    "",
    "",
  ])
  expect([renderName("Shop", "متجر"), renderName(null, "متجر"), renderName("", null)]).toEqual([
    "Shop",
    "متجر",
    "",
  ])
  expect(searchTermInValue("Corner Store", " store ")).toBe(true)
  expect(searchTermInValue("Corner Store", "")).toBe(true)
  expect(searchTermInValue(undefined, "store")).toBe(false)
  expect(searchTermInValue("Fridge 12, محل ٢٤", "٢٤")).toBe(true)
  expect(searchTermInValue("Fridge 12, محل ٢٤", "fridge ١٢")).toBe(true)
  // The apostrophe of an iPhone, and the invisible marks that other applications put around a number.
  expect(searchTermInValue("Lay's", "lay\u2019s")).toBe(true)
  expect(plainCode("\u202a+962 79 ١٢٣\u202c ")).toBe("+962 79 123")
})

test("a colour given away can be changed without changing the next one", () => {
  colorBasedOnAlphabet("a").color = "red"
  expect(colorBasedOnAlphabet("a")).toEqual({ color: "#64748B" })
  expect(colorBasedOnAlphabet("ت")).toEqual({ color: "#b33939" })
  expect([statusColor("pending"), statusColor("closed")]).toEqual(["#ffd700", undefined])
})

test("lists", () => {
  const lines = [
    { _id: 2, name: "b" },
    { _id: 1, name: "a" },
    { _id: 3, name: "c" },
  ]
  expect(crossArray([{ _id: "1" }, { _id: "2" }], lines, "_id")).toEqual(lines.slice(0, 2))
  expect(crossArray(null, lines, "_id")).toEqual([])

  const scrolled = (x: number) =>
    isCloseToRight({ layoutMeasurement: { width: 100 }, contentOffset: { x }, contentSize: { width: 500 } })
  expect([scrolled(379), scrolled(380)]).toEqual([false, true])
})
