export { PlaceholderRows } from "./placeholder-rows"
