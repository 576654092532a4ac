import { safeFileName } from "./safe-name"

test.each([
  ["price list 2024.pdf", "price list 2024.pdf"],
  ["قائمة الأسعار.pdf", "قائمة الأسعار.pdf"],
  ["../../databases/orvanta.db", "_.._databases_orvanta.db"],
  ["..\\..\\x.jpg", "_.._x.jpg"],
  ["a%2Fb#c?.png", "a_2Fb_c_.png"],
  ["..", "file"],
  ["", "file"],
  [`${"x".repeat(300)}.docx`, `${"x".repeat(95)}.docx`],
])("%s becomes %s", (name, safe) => expect(safeFileName(name)).toBe(safe))
