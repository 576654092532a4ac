import { signedInPhone, startTestOffice } from "../services/api/testing"
import {
  getUserData,
  imageToBase64,
  storeImageToLocalStorage,
  uploadToMediaServer,
  uploadUnsyncedToMediaServer,
} from "."

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
  await signedInPhone("utilities")
})
afterAll(() => office.close())

const picture = "data:image/PNG;base64,iVBORw0KGgo="
const uploaded = expect.stringMatching(/^http/)
const others = ["https://media.example/1.jpg", "data:application/pdf;base64,JVBERg=="]

test("pictures give way to their addresses; the rest stays", async () => {
  const items = [picture, ...others]
  expect(await uploadToMediaServer(items)).toEqual([uploaded, ...others])
  expect(items[0]).toBe(picture)
})

test("of a picture that fails, one list does without and the other fails", async () => {
  const world = office.world("utilities")
  world.fail({ call: "POST /media/*", status: 500 })
  expect(await uploadToMediaServer([picture, picture, ...others])).toEqual([uploaded, ...others])
  world.fail({ call: "POST /media/*", status: 500 })
  await expect(uploadUnsyncedToMediaServer([picture, picture])).rejects.toBe(
    "Error in Replace Base64 With Url",
  )
})

test("a logo that can't be fetched leaves the old one; a file that can't be read is an error", async () => {
  const logo = await storeImageToLocalStorage(`${office.url}/generate_204`, "namespace")
  expect(logo).toMatch(/\/namespace\.jpg$/)
  await expect(storeImageToLocalStorage(`${office.url}/no/such/logo`, "namespace")).rejects.toThrow()
  expect(await imageToBase64(logo)).toBe("")
  await expect(imageToBase64(`${logo}.missing`)).rejects.toThrow()
})

test("only what is asked of the representative is told", async () => {
  expect(await getUserData({ getNamespace: true })).toEqual({ namespace: "utilities" })
  expect(await getUserData({ getPermissions: true })).toEqual({ permissions: expect.any(Object) })
  expect(await getUserData({})).toEqual({})
})
