export { Header } from "./header"
