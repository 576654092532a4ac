const { copyFileSync, mkdirSync } = require("node:fs")
const { join } = require("node:path")
const { getDefaultConfig } = require("expo/metro-config")

// Expo's own fetch refuses a header with an Arabic name in it, such as that of a user who signs in.
process.env.EXPO_PUBLIC_USE_RN_FETCH ??= "1"

// The browser's map reads this program for Arabic labels on its own, as a file beside the bundle.
const shaping = "mapbox-gl-rtl-text.js"
const packages = join(__dirname, "public/packages")
mkdirSync(packages, { recursive: true })
copyFileSync(
  join(__dirname, "node_modules/@mapbox/mapbox-gl-rtl-text/dist", shaping),
  join(packages, shaping),
)

const config = getDefaultConfig(__dirname)
config.resolver.assetExts.push("wasm")
// Settings are written into the modules that read them: other settings need another cache.
const settings = Object.entries(process.env).filter(([name]) => name.startsWith("EXPO_PUBLIC_"))
config.cacheVersion = JSON.stringify(settings.sort())
module.exports = config
