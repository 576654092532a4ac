import { execFileSync } from "node:child_process"
import { join } from "node:path"

test("a build with other settings doesn't take over the modules of the last one", () => {
  const versionWith = (address: string) =>
    execFileSync(process.execPath, ["--print", "require('./metro.config').cacheVersion"], {
      cwd: join(__dirname, ".."),
      env: { ...process.env, EXPO_PUBLIC_ORVANTA_API_URL: address },
      encoding: "utf8",
    })
  expect(versionWith("https://one.example")).not.toBe(versionWith("https://two.example"))
})
