import { webAddress } from "./web-address"

test.each([
  ["https://a.example/price list.pdf?of=1&x=%20", "https://a.example/price%20list.pdf?of=1&x=%20"],
  ["https://a.example/قائمة[1].pdf", "https://a.example/%D9%82%D8%A7%D8%A6%D9%85%D8%A9%5B1%5D.pdf"],
])("%s is fetched as %s", (address, fetched) => expect(webAddress(address)).toBe(fetched))
