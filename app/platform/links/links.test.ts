import { development } from "../development"
import { links } from "."

test.each([
  ["https://orvanta.example/terms", "https://orvanta.example/terms"],
  ["tel:+962 79 123-4567", "tel:+962791234567"],
  ["tel:٠٧٩١٢٣٤٥٦٧", "tel:0791234567"],
  ["geo:31.95,35.9", "geo:31.95,35.9"],
  ["tel:*#", undefined],
  ["javascript:alert(1)", undefined],
  ["intent://reset#Intent;end", undefined],
  ["file:///data/orvanta.db", undefined],
])("the link %s opens %s", async (address, opened) => {
  const before = development.logged("link").length
  expect(await links.open(address)).toBe(opened !== undefined)
  expect(development.logged("link").slice(0, -before || undefined)).toEqual(opened ? [opened] : [])
})
