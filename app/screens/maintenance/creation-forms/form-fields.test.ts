import { formAnswers } from "./form-fields"

const field = (key: string) => ({ key, type: "picker", name: key })

test("what belongs to a client or an asset goes when another one is chosen", () => {
  const { answers, body } = formAnswers({ name: "Leak", assets: ["oven"], asset_units: ["door"] })
  answers.write(field("client"), "Noor")
  answers.write(field("client_location"), "kitchen")
  answers.write(field("client"), "Petra")
  answers.write(field("assets"), ["oven", "cooler"])
  expect(body()).toEqual({
    name: "Leak",
    assets: ["oven", "cooler"],
    asset_units: [],
    client: "Petra",
    client_location: "",
  })
})
