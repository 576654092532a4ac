import { readableFailure } from "./failures"

test.each([
  { failure: new Error("timeout"), told: /connection/i },
  { failure: new Error("This client is not on the phone"), told: /no longer on your phone/ },
  { failure: new Error("Error: There is no template 5ab6"), told: /no longer on your phone/ },
  { failure: new TypeError("undefined is not a function"), told: /An error occurred/ },
  { failure: new Error("The day is closed"), told: /^The day is closed$/ },
])("$failure is told in words for people", ({ failure, told }) => {
  expect(readableFailure(failure).message).toMatch(told)
})
