/*
 * Tests the entries of a source while they are filled in, without drawing anything. Most tests
 * build a few cards from one blueprint, write answers as the rows would, and then look at what
 * `finished` returns. It gives undefined if a required answer is missing, and otherwise the
 * entries to be saved, without those that have no answers.
 */
import { type Entry, OpenEntries } from "./open-entries"

/**
 * Makes an optional text field that is shown and can be answered, with its id as its name. `more`
 * overrides single properties.
 */
const field = (_id: string, more: Partial<Entry["fields"][number]> = {}): Entry["fields"][number] => ({
  _id,
  type: "Text",
  name: _id,
  description: null,
  isArray: false,
  isRequired: false,
  readOnly: false,
  hidden: false,
  invisible: false,
  show_previous_result: false,
  display_on_home_screen: false,
  sources: [],
  visibility: null,
  ...more,
})
/**
 * Four fields are required, but only "price" can hold an entry back: the others are read-only, of
 * an unknown type, or a list without options. "reason" is shown only while "remark" is "dusty".
 */
const blueprint = {
  _id: "e",
  source: "",
  grouping: "",
  repeatable: true,
  require_all_source_elements: false,
  fields: [
    field("locked", { isRequired: true, readOnly: true }),
    field("of a later version", { isRequired: true, type: "Hologram" }),
    field("without a choice", { isRequired: true, type: "List" }),
    field("price", { isRequired: true }),
    field("remark"),
    field("reason", {
      visibility: {
        operator: "and",
        conditions: [{ field_id: "remark", operator: "eq", value: ["dusty"] }],
      } as never,
    }),
  ],
}
/**
 * Starts without stored entries, so the first card comes from the blueprint and the later ones
 * from the first card. Fields are looked up per card, because their ids are the same in each.
 */
const opened = (cards: number) => {
  const entries = new OpenEntries(blueprint, [])
  for (let card = 0; card < cards; card++) entries.addEntry()
  const fieldOf = (card: number, id: string) => entries.cards[card]!.fields.find(({ _id }) => _id === id)!
  return { entries, fieldOf }
}

test("a required field holds its entry back, unless nobody can answer it", () => {
  const { entries, fieldOf } = opened(2)
  entries.write(fieldOf(1, "remark"), "dusty")
  expect(entries.finished(false)).toBeUndefined()
  // The first card has no answers at all, so its empty "price" doesn't matter. The mark belongs to
  // one field object, and the field with the same id in the other card stays unmarked.
  expect(entries.cards.map(({ fields }) => fields.filter((one) => entries.isMissing(one)))).toEqual([
    [],
    [fieldOf(1, "price")],
  ])
  // One entry comes out although there are two cards: the empty one is left out.
  entries.write(fieldOf(1, "price"), "1.5")
  expect(entries.finished(false)).toMatchObject([{ done: true, draft: false }])
})

test("what is hidden at the moment goes out empty, and is still there when the save is refused", () => {
  const { entries, fieldOf } = opened(1)
  // "reason" can be written while it is hidden. "remark" then becomes "clean", so the condition
  // doesn't hold at the time of saving either.
  entries.write(fieldOf(0, "reason"), "No cloth")
  entries.write(fieldOf(0, "remark"), "clean")
  expect(entries.finished(false)).toBeUndefined()
  expect(entries.valueOf(fieldOf(0, "reason"))).toBe("No cloth")
  entries.write(fieldOf(0, "price"), "1.5")
  expect(entries.finished(false)?.[0]?.fields.at(-1)).toMatchObject({ _id: "reason", value: null })
})

test("a question hangs on those that show, however deep", () => {
  const when = (field_id: string, answer: string) =>
    ({ operator: "and", conditions: [{ field_id, operator: "eq", value: [answer] }] }) as never
  const fields = [
    field("stand"),
    field("whose", { visibility: when("stand", "yes") }),
    field("photo", { visibility: when("whose", "ours"), isRequired: true }),
  ]
  const entries = new OpenEntries({ ...blueprint, fields }, [])
  entries.addEntry()
  const [card] = entries.cards
  const shown = () => card!.fields.filter((one) => entries.isShown(one, card!)).map(({ _id }) => _id)
  const [stand, whose] = card!.fields
  entries.write(stand!, "yes")
  entries.write(whose!, "ours")
  expect(shown()).toEqual(["stand", "whose", "photo"])
  // "whose" still holds "ours", but it is hidden now and counts as not answered, which hides
  // "photo" too. That field is required and empty, yet the save goes through.
  entries.write(stand!, "no")
  expect(shown()).toEqual(["stand"])
  expect(entries.finished(false)).toHaveLength(1)
})

test("a question that hangs on all before it looks at each of them a few times, not thousands", () => {
  const before = (place: number) =>
    Array.from({ length: place }, (_, at) => ({ field_id: `${at}`, operator: "eq", value: ["yes"] }))
  // The field at place n depends on all n before it. If each condition reads its answer once, the
  // last field takes 0 + 1 + ... + 15 = 120 reads with the cache, and 2 ** 15 - 1 = 32767 without
  // it. The limit of 256 lies between them.
  const fields = Array.from({ length: 16 }, (_, place) =>
    field(`${place}`, { visibility: { operator: "and", conditions: before(place) } as never }),
  )
  const entries = new OpenEntries({ ...blueprint, fields }, [])
  entries.addEntry()
  const [card] = entries.cards
  for (const one of card!.fields) entries.write(one, "yes")
  const looks = jest.spyOn(entries, "valueOf")
  expect(entries.isShown(card!.fields.at(-1)!, card!)).toBe(true)
  expect(looks.mock.calls.length).toBeLessThan(16 ** 2)
})

test("what was typed and erased again is no answer", () => {
  const { entries, fieldOf } = opened(1)
  entries.write(fieldOf(0, "remark"), "dusty")
  entries.write(fieldOf(0, "remark"), "")
  // An empty list and not undefined: "price" is unanswered too, but an entry without answers is
  // left out instead of being refused.
  expect(entries.finished(false)).toEqual([])
})

test("the second press of an impatient finger doesn't delete the entry that has moved under it", () => {
  // The clock stands still, so the first two deletions fall at the same moment and the second is
  // taken for a double press. A second later the same deletion goes through.
  jest.useFakeTimers()
  const { entries } = opened(3)
  const [first, second, third] = entries.cards
  entries.deleteEntry(first!)
  entries.deleteEntry(second!)
  expect(entries.cards).toEqual([second, third])
  jest.advanceTimersByTime(1000)
  entries.deleteEntry(second!)
  expect(entries.cards).toEqual([third])
  jest.useRealTimers()
})
