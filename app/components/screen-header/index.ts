export { ScreenHeader } from "./screen-header"
