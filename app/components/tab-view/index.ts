export { type Tab, TabView } from "./tab-view"
