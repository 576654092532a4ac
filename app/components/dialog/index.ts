export { Dialog } from "./dialog"
