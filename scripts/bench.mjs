import { install, run } from "./install.mjs"

// Speed as ratios: "npm run bench" runs all, "npm run bench database" those with that in their path.
install()
run("jest", "--config", "bench/jest.config.js", "--runInBand", ...process.argv.slice(2))
