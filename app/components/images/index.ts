export { images } from "./images"
