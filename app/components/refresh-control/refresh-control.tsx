// biome-ignore lint/style/noRestrictedImports: its own place
export { RefreshControl } from "react-native"
