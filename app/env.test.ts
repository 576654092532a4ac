const envOf = (mode: string) => {
  process.env.EXPO_PUBLIC_ORVANTA_MODE = mode
  globalThis.orvantaSettings = { backOffice: "http://elsewhere" }
  let env: typeof import("./env").env | undefined
  jest.isolateModules(() => {
    env = require("./env").env
  })
  return env
}

test("a production build looks for no service that nobody has named", () => {
  expect(envOf("PROD")).toMatchObject({
    REACHABILITY_URL: "",
    GEOCODING_URL: "",
    DEVICE_SYNC_URL: "",
    MAP_STYLE_URL: "",
  })
  expect(envOf("DEV")?.DEVICE_SYNC_URL).toBe("ws://elsewhere/sync")
})

test("only a development build lets the page say where the back office is", () => {
  expect(envOf("DEV")?.API_URL).toBe("http://elsewhere/main")
  expect(envOf("PROD")).toMatchObject({ mode: "PROD", API_URL: expect.not.stringContaining("elsewhere") })
})

test("a back office that a company writes isn't taken for the stand-in: it would get invented positions", () => {
  expect(envOf("DEV")?.isBesideStandIn).toBe(true)
  process.env.EXPO_PUBLIC_ORVANTA_BACK_OFFICE = "http://localhost:8000"
  const env = envOf("DEV")
  expect(env?.isBesideStandIn).toBe(true)
  globalThis.orvantaSettings = undefined
  expect(env?.isBesideStandIn).toBe(false)
})
