import { onePage } from "./one-page"

const jpeg = (width: number, height: number) =>
  Uint8Array.from([
    ...[0xff, 0xd8],
    ...[0xff, 0xe0, 0, 4, 0xff, 0xc0],
    ...[0xff, 0xc0, 0, 11, 8, height >> 8, height & 255, width >> 8, width & 255, 1, 1, 0x11, 0],
    ...[0xff, 0xd9],
  ])

test("a page is as large as its pictures are in truth", () => {
  const text = Buffer.from(onePage([jpeg(576, 1500), jpeg(576, 301)])).toString("latin1")
  expect(text).toContain("/MediaBox[0 0 576 1801]")
  expect(text.match(/\/Width \d+\/Height \d+/g)).toEqual(["/Width 576/Height 1500", "/Width 576/Height 301"])
})
