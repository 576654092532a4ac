import { env } from "../../env"
import { development } from "../development"
import { supportChat } from "."

test("who starts without network has his own conversation later", async () => {
  const nobody = "http://127.0.0.1:1"
  jest.replaceProperty(env, "SUPPORT_CHAT_URL", nobody)
  await supportChat.signOut()
  await expect(supportChat.signIn("layla")).rejects.toThrow()
  await supportChat.present()
  expect(development.logged("link")).toEqual([`${nobody}/?userId=layla`])
})
