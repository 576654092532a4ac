export { FloatingButton } from "./floating-button"
