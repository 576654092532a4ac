export { BlockerUi } from "./blocker-ui"
