export { Photo } from "./photo"
