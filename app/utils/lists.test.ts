import { withNextPage } from "./lists"

test("a page that brings nothing new is no news for a list, which would ask for the next one", () => {
  const list = [{ _id: "one" }, { _id: "two" }]
  expect(withNextPage(list, [{ _id: "two" }], "_id")).toBe(list)
  expect(withNextPage(list, [{ _id: "two" }, { _id: "three" }], "_id")).toHaveLength(3)
})
