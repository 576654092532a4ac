export { ModalAlert } from "./modal-alert"
