export { RNModal } from "./rn-modal"
