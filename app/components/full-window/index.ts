export { FullWindow } from "./full-window"
