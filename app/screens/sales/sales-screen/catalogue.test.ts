import type { Product } from "./awsome-product"
import { findProducts, inOrder, inSubCategory } from "./catalogue-search"
import { layOut } from "./section-rows"
import { getScrollAmount } from "./tab-bar"

const cold = { _id: "cold", parent_id: "drinks" }
const product = (_id: string, position: number, sub_category: object[] = []) =>
  ({
    _id,
    position,
    sub_category,
    category: { _id: "drinks" },
    searchText: `${_id}\nlocal`,
  }) as unknown as Product
const section = (title: string, ...data: Product[]) => ({ title, data })
const idsOf = (catalogue: ReturnType<typeof inOrder>) =>
  catalogue.map(({ title, data }) => [title, ...data.map(({ _id }) => _id)])

const catalogue = inOrder([
  section("Drinks", product("tea", 3), product("juice", 1, [cold])),
  section("Dairy", product("milk", 2)),
  section("Drinks", product("iced tea", 9, [cold])),
  section("Water", product("59012", 4)),
])

test.each([
  { title: "a text", found: findProducts(catalogue, " TEA "), ids: [["Drinks", "tea", "iced tea"]] },
  { title: "a code in Arabic digits", found: findProducts(catalogue, "٥٩"), ids: [["Water", "59012"]] },
  { title: "no text", found: findProducts(catalogue, " "), ids: idsOf(catalogue) },
  { title: "what nothing has", found: findProducts(catalogue, "soap"), ids: idsOf(catalogue) },
  {
    title: "a part of a category",
    found: inSubCategory(catalogue, cold),
    ids: [["Drinks", "juice", "iced tea"]],
  },
  {
    title: "all parts",
    found: inSubCategory(catalogue, { _id: "all", parent_id: null }),
    ids: idsOf(catalogue),
  },
])("the catalogue answers $title", ({ found, ids }) => {
  expect(idsOf(found)).toEqual(ids)
})

test("every row has its place before any is drawn, and every section its beginning", () => {
  const { rows, layouts, starts } = layOut([section("A", product("a", 1), product("b", 2)), section("B")])
  const places = starts.map((start) => [rows[start], layouts[start]?.offset])
  // A gap, a title, two rows with a line between them, and another gap.
  expect(places).toMatchObject([
    [{ title: "A" }, 10],
    [{ title: "B" }, 10 + 30 + 200.5 + 20],
  ])
  expect(layOut([]).rows).toEqual([])
})

test.each([
  { tab: { left: 0, width: 100 }, amount: 0 },
  { tab: { left: 400, width: 100 }, amount: 300 },
  { tab: { left: 900, width: 100 }, amount: 700 },
  // From right to left, the first tab is at the right end.
  { tab: { left: 900, width: 100 }, isMirrored: true, amount: 0 },
  { tab: { left: 500, width: 100 }, isMirrored: true, amount: 300 },
])("the strip moves by $amount for $tab", ({ tab, isMirrored = false, amount }) => {
  expect(getScrollAmount(tab, 1000, 300, isMirrored)).toBe(amount)
})
