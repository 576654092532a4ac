const opened = jest.fn((_address: string): object | null => ({}))
const link = { href: "", download: "", click: jest.fn() }
const given: Blob[] = []
Object.assign(globalThis, {
  location: { origin: "http://application" },
  window: { open: opened },
  document: { createElement: () => link },
})
URL.createObjectURL = (content: Blob) => `blob:${given.push(content)}`

const { files } = jest.requireActual<typeof import("./index.web")>("./index.web")

test("a file that is a page in truth never runs: it is shown as what its name says, or saved", async () => {
  const page = "data:text/html,<script>opener.localStorage</script>"
  await files.open(`${page}/leaflet.PDF`)
  expect(given.map(({ type }) => type)).toEqual(["application/pdf"])
  expect(opened).toHaveBeenCalledWith("blob:1", "_blank")

  await files.open(`${page}/leaflet.html`)
  expect(opened).toHaveBeenCalledTimes(1)
  expect(link).toMatchObject({ href: "blob:2", download: "leaflet.html" })
  expect(link.click).toHaveBeenCalledTimes(1)
})

test("a file whose window the browser blocks is saved", async () => {
  opened.mockReturnValueOnce(null)
  link.click.mockClear()
  await files.open("data:application/pdf,leaflet/leaflet.pdf")
  expect(link.download).toBe("leaflet.pdf")
  expect(link.click).toHaveBeenCalledTimes(1)
})
