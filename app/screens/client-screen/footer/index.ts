export { Footer } from "./footer"
