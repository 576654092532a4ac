import { install, run } from "./install.mjs"

/*
 * Runs a program of an installed package, and brings what is missing first: the packages, and with "--chromium" a
 * browser.
 */
const [program, ...words] = process.argv.slice(2).filter((word) => word !== "--chromium")
install()
if (process.argv.includes("--chromium")) {
  const { needChromium } = await import("./chromium.mjs")
  process.env.CHROMIUM = await needChromium()
}
if (program) run(program, ...words)
