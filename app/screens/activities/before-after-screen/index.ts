export { BeforeAfterScreen } from "./before-after-screen"
