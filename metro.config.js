const { getDefaultConfig } = require("expo/metro-config")

// Expo's own fetch refuses a header with an Arabic name in it, such as that of a user who signs in.
process.env.EXPO_PUBLIC_USE_RN_FETCH ??= "1"

const config = getDefaultConfig(__dirname)
config.resolver.assetExts.push("wasm")
module.exports = config
