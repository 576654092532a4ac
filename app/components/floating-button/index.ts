export { FloatingButton, ROOM_FOR_FLOATING_BUTTON } from "./floating-button"
