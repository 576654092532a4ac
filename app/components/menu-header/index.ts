export { MenuHeader } from "./menu-header"
