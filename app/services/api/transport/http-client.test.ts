import { startBackOffice } from "../../../../back-office/server"
import { getGeneralApiProblem } from "../problem"
import { HttpClient, withQuery } from "./http-client"
import { putSignedUrl } from "./signed-upload"

let office: Awaited<ReturnType<typeof startBackOffice>>
let client: HttpClient
beforeAll(async () => {
  office = await startBackOffice({ clients: 1 })
  client = new HttpClient({ url: `${office.url}/sso`, commonHeaders: { "x-name-space": "http" } }, 2000)
})
afterAll(() => office.close())

test.each([
  { title: "a time-out", fault: { delayMs: 500 }, problem: "TIMEOUT_ERROR", kind: "timeout" },
  {
    title: "a lost answer",
    fault: { lose: "answer" as const },
    problem: "NETWORK_ERROR",
    kind: "cannot-connect",
  },
  { title: "a server error", fault: { status: 503 }, problem: "SERVER_ERROR", kind: "server" },
  { title: "an old token", fault: { status: 401 }, problem: "CLIENT_ERROR", kind: "unauthorized" },
  { title: "a forbidden call", fault: { status: 403 }, problem: "CLIENT_ERROR", kind: "forbidden" },
  { title: "something unknown", fault: { status: 404 }, problem: "CLIENT_ERROR", kind: "not-found" },
  { title: "a conflict", fault: { status: 409 }, problem: "CLIENT_ERROR", kind: "rejected" },
  { title: "a refusal without a word", fault: { status: 400 }, problem: "CLIENT_ERROR", kind: "rejected" },
  {
    title: "a refusal with a reason",
    fault: { status: 400, message: "Too late", data: [] },
    problem: "CLIENT_ERROR",
    kind: "Too late",
  },
  {
    title: "a refusal with a list of reasons",
    fault: { status: 400, message: "Invalid", data: [{ message: "No name" }] },
    problem: "CLIENT_ERROR",
    kind: "No name",
  },
])("$title is a result, not an exception", async ({ fault, problem, kind }) => {
  office.world("http").fail({ call: "GET /sso/get-servertime", ...fault })
  const timeout = "delayMs" in fault ? 200 : undefined
  const result = await client.get("/get-servertime", {}, { timeout })
  expect(result).toMatchObject({ ok: false, problem })
  expect(getGeneralApiProblem(result).kind).toBe(kind)
})

test("the sign-in page of a public network is no answer", async () => {
  const page = "<!DOCTYPE html><title>Free Wi-Fi</title>"
  const network = jest.spyOn(globalThis, "fetch").mockImplementation(async () => new Response(page))
  expect(getGeneralApiProblem(await client.post("/visit", {}))).toEqual({
    kind: "cannot-connect",
    temporary: true,
  })
  await expect(putSignedUrl("https://storage.example/photo", "bytes")).rejects.toThrow("web page")
  network.mockRestore()
})

test("a query joins the one that the address has, and lists go out element by element", () => {
  const query = { page: 1, keys: ["a", "b"], sortBy: [{ field: "x" }], none: undefined, text: "1&2" }
  const encoded = "page=1&keys[]=a&keys[]=b&sortBy[]=%7B%22field%22%3A%22x%22%7D&text=1%262"
  expect(withQuery("/client", query)).toBe(`/client?${encoded}`)
  expect(withQuery("/client?", query)).toBe(`/client?${encoded}`)
  expect(withQuery("/client?a=1", query)).toBe(`/client?a=1&${encoded}`)
})
