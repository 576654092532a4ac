import { execFileSync } from "node:child_process"
import type { ExportedConfig } from "expo/config-plugins"
import { expo } from "../app.json"
import withReleaseSigning from "./release-signing"

/** The build file in the template of the native project. */
const template = execFileSync(
  "tar",
  ["-xzOf", require.resolve("expo/template.tgz"), "package/android/app/build.gradle"],
  { encoding: "utf8" },
)
type Mod = (given: object) => Promise<{ modResults: { contents: string } }>

test("a release is signed with the company's key alone, however often the project is made", async () => {
  expect(expo.plugins).toContain("./scripts/release-signing")
  const { mods }: ExportedConfig = withReleaseSigning({ name: "Orvanta", slug: "orvanta" })
  const make = async (contents: string) => {
    const nextMod = async (given: object) => given
    const request = { modRequest: { nextMod }, modResults: { contents } }
    return (await (mods!.android!.appBuildGradle as Mod)(request)).modResults.contents
  }
  const made = await make(template)
  // The last setting in the file counts.
  const keyOf = (text: string) => text.match(/signingConfig signingConfigs\.\w+/g)?.at(-1)
  expect([keyOf(template), keyOf(made)]).toEqual([
    "signingConfig signingConfigs.debug",
    "signingConfig signingConfigs.release",
  ])
  expect(await make(made)).toBe(made)
})
