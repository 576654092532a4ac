export { TriStateToggle } from "./tri-state-toggle"
