import { openTestDatabase } from "../database/testing"
import { FormHelper } from "./form-helper"

test.each(["12", "١٢"])("a search for %s finds names in the digits of either keyboard", async (typed) => {
  const db = await openTestDatabase()
  const times = { createdAt: "1", updatedAt: "1" }
  db.saveAll("Form", [
    { _id: "1", name: "Fridge 12", ...times },
    { _id: "2", name: "Fridge 3", ...times },
  ])
  expect((await new FormHelper().searchForms(typed)).map(({ name }) => name)).toEqual(["Fridge 12"])
})
