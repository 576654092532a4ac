const envOf = (mode: string) => {
  process.env.EXPO_PUBLIC_ORVANTA_MODE = mode
  globalThis.orvantaSettings = { backOffice: "http://elsewhere" }
  let env: typeof import("./env").env | undefined
  jest.isolateModules(() => {
    env = require("./env").env
  })
  return env
}

test("only a development build lets the page say where the back office is", () => {
  expect(envOf("DEV")?.API_URL).toBe("http://elsewhere/main")
  expect(envOf("PROD")).toMatchObject({ mode: "PROD", API_URL: expect.not.stringContaining("elsewhere") })
})
