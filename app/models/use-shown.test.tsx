import { act, render } from "@testing-library/react-native"
import { Empty, stacked } from "../components/navigating/testing"
import { changesShown } from "../database/followed"
import { database } from "../database/records"
import { openTestDatabase } from "../database/testing"
import { lookAt, shown } from "./extensions/shown"
import { useShown } from "./use-shown"

let names: readonly string[] = []
const getTags = shown({
  of: ["Tag"],
  find: async (type: string) => database().select("Tag", ["tag"], "type = $0", type).toArray(),
  show(tags) {
    names = tags.map(({ tag }) => tag)
  },
})
const Areas = () => {
  useShown(() => getTags("area"))
  return null
}
const Photos = () => {
  useShown(() => getTags("photo"))
  return null
}

test("what a screen shows follows its records, also on the next screen, and rests while it is covered", async () => {
  await openTestDatabase()
  const { navigation, view } = stacked({ areas: Areas, photos: Photos, empty: Empty })
  const add = async (type: string, name: string) => {
    database().save("Tag", { _id: name, type, tag: name })
    await act(changesShown)
    return names
  }
  const go = (name: string) => act(async () => navigation.navigate(name))
  const goBack = () => act(async () => navigation.goBack())
  render(view)
  expect(await add("area", "North")).toEqual(["North"])
  await go("photos")
  expect(await add("photo", "Shelf")).toEqual(["Shelf"])
  await go("empty")
  expect(await add("photo", "Door")).toEqual(["Shelf"])
  await goBack()
  expect(names).toEqual(["Shelf", "Door"])
  await goBack()
  expect(names).toEqual(["North"])
  expect(await add("area", "South")).toEqual(["North", "South"])
})

test("a list at which two parts of a screen look follows its records until both have turned away", async () => {
  await openTestDatabase()
  const save = async (name: string) => {
    database().save("Tag", { _id: name, type: "area", tag: name })
    await changesShown()
    return names
  }
  const [first, second] = [lookAt(() => getTags("area")), lookAt(() => getTags("area"))]
  second()
  expect(await save("East")).toEqual(["East"])
  first()
  expect(await save("West")).toEqual(["East"])
})
