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
