import configure from "../app.config"
import { expo } from "../app.json"

test("a later version has a higher version code, as Android's store demands", () => {
  const versions = ["1.0.0", "1.0.9", "1.0.10", "1.1", "1.10.0", "2.0.0", "10.0.0"]
  const codes = versions.map((version) => {
    const config = { ...expo, version } as Parameters<typeof configure>[0]["config"]
    return configure({ config } as Parameters<typeof configure>[0]).android?.versionCode ?? 0
  })
  expect(codes).toEqual([...new Set(codes)].sort((one, other) => one - other))
})
