export { PrintFormScreen } from "./print-form-screen"
