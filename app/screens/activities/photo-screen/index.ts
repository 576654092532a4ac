export { PhotoScreen } from "./photo-screen"
