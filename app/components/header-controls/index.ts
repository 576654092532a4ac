export { HeaderAction, HeaderIconBtn } from "./header-controls"
