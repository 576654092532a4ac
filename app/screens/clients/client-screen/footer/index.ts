export { Footer, ROOM_FOR_FOOTER } from "./footer"
