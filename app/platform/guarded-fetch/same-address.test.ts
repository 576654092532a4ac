import * as node from "node:url"
import { isSameAddress } from "./same-address"

const visit = "https://office.example/sales/visit"

describe.each([
  // The global `URL` of these tests is the one that phones have.
  { name: "a phone", URL: globalThis.URL },
  { name: "a browser", URL: node.URL },
])("with the URL of $name", ({ URL }) => {
  beforeAll(() => void Object.assign(globalThis, { URL }))

  test.each([
    [visit, visit],
    ["HTTPS://Office.Example:443/sales/visit", visit],
    ["http://office.example:80/sales/visit", "http://office.example/sales/visit"],
    ["https://office.example", "https://office.example/"],
    ["https://office.example?a=1", "https://office.example/?a=1"],
    ["https://مكتب.example/sales/visit", "https://xn--ngbd8eh.example/sales/visit"],
    [`${visit}/زيارة يوم`, `${visit}/%D8%B2%D9%8A%D8%A7%D8%B1%D8%A9%20%D9%8A%D9%88%D9%85`],
    [`${visit}/%d8%b2`, `${visit}/%D8%B2`],
    [`${visit}/a'"[1]{2}|^\``, `${visit}/a%27%22%5B1%5D%7B2%7D%7C%5E%60`],
    [
      `${visit}?keys[]=a b&q='"<>&name=هدى`,
      `${visit}?keys%5B%5D=a%20b&q=%27%22%3C%3E&name=%D9%87%D8%AF%D9%89`,
    ],
    [`${visit}?q=a+b&r=100%`, `${visit}?q=a%20b&r=100%25`],
    [`${visit}?`, visit],
    [`${visit}#part`, visit],
    ["/sales/visit", visit],
  ])("a write to %s that ended at %s has arrived", (asked, answered) =>
    expect(isSameAddress(asked, answered)).toBe(true),
  )

  test.each([
    ["a slash more", `${visit}/`],
    ["a maintenance page", "https://office.example/maintenance"],
    ["another host", "https://new.example/sales/visit"],
    ["another port", "https://office.example:8443/sales/visit"],
    ["no encryption any more", "http://office.example/sales/visit"],
    ["another question", `${visit}?checked=1`],
  ])("%s is another address", (_title, answered) => expect(isSameAddress(visit, answered)).toBe(false))
})
