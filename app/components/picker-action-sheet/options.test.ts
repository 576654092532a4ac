import { searchTermInValue } from "../../utils/text"
import { optionLabel, optionWords, type PickerOption, toggledSelection } from "./options"

test.each<{ title: string; option: Partial<PickerOption>; text?: string; found: boolean }>([
  { title: "the name, in any letter case", option: { name: "AL-NOUR Market" }, found: true },
  { title: "the local name", option: { name: "سوق", local_name: "Al-Nour" }, found: true },
  { title: "the tag of an option without names", option: { tag: "Al-NOUR" }, found: true },
  {
    title: "not the name of an option with a tag",
    option: { name: "Al-Nour", tag: "Street 9" },
    found: false,
  },
  {
    title: "a number, whatever the keyboard's digits are",
    option: { name: "Branch 12" },
    text: "١٢",
    found: true,
  },
  { title: "nothing in an option without texts", option: { name: null }, found: false },
])("a search finds $title", ({ option, text = "nour", found }) => {
  expect(searchTermInValue(optionWords({ _id: "1", ...option }), text)).toBe(found)
})

test.each<{ option: Partial<PickerOption>; isRTL: boolean; label: string }>([
  { option: { name: "cairo", local_name: "القاهرة" }, isRTL: true, label: "القاهرة" },
  { option: { name: "cairo", local_name: "القاهرة" }, isRTL: false, label: "Cairo" },
  { option: { name: "cairo", local_name: " " }, isRTL: true, label: "Cairo" },
  { option: { name: "", tag: "north" }, isRTL: false, label: "North" },
  { option: {}, isRTL: false, label: "" },
])("$option is labelled $label", ({ option, isRTL, label }) => {
  expect(optionLabel({ _id: "1", ...option }, isRTL)).toBe(label)
})

const [a, b]: PickerOption[] = [{ _id: "a", is_selected: true }, { _id: "b" }]

test.each([
  { title: "a further choice joins the others", isMulti: true, selection: [a], tapped: b, left: ["a", "b"] },
  { title: "a second tap takes one choice back", isMulti: true, selection: [a, b], tapped: a, left: ["b"] },
  { title: "a single choice replaces the other", isMulti: false, selection: [a], tapped: b, left: ["b"] },
  { title: "a second tap clears a single choice", isMulti: false, selection: [a], tapped: a, left: [] },
])("$title", ({ isMulti, selection, tapped, left }) => {
  const after = toggledSelection(selection as PickerOption[], tapped as PickerOption, isMulti)
  expect(after.map(({ _id }) => _id)).toEqual(left)
  expect(after.find(({ _id }) => _id === tapped?._id)?.is_selected ?? true).toBe(true)
})
