export { MainButton } from "./main-button"
