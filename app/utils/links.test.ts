import { showAlert } from "../platform/alert"
import { handleOpenLink } from "./links"

jest.mock("../platform/alert", () => ({ showAlert: jest.fn() }))

test("a link that nothing can open is told", async () => {
  await handleOpenLink("https://media.example/manual.pdf")
  expect(showAlert).not.toHaveBeenCalled()
  await handleOpenLink("cad:drawing")
  expect(showAlert).toHaveBeenCalledWith("", expect.stringContaining("open this URL: "))
})
