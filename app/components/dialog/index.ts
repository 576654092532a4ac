export { Dialog } from "./dialog"
export { DialogCard } from "./dialog-card"
