import { install, run } from "./install.mjs"

install()
run("jest", ...process.argv.slice(2))

const { needChromium } = await import("./chromium.mjs")
process.env.CHROMIUM = await needChromium()
run("playwright", "test")
