export { FormsScreen } from "./forms-screen"
