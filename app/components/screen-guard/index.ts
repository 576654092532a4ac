export { ScreenGuard } from "./screen-guard"
