export { Segments } from "./segments"
