import { validatingRetailExecutionsAllSources } from "./answer-rules"

test("the first source without values is named", () => {
  const source = (source_name: string, ...values: string[]) => ({ source_name, values })
  let thrown: unknown
  try {
    validatingRetailExecutionsAllSources([source("fridge", "1"), source("shelf"), source("till")])
  } catch (error) {
    thrown = error
  }
  expect(thrown).toEqual({ sourceName: "shelf", sourceIndex: 1 })
})
