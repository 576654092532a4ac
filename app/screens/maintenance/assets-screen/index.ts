export { AssetsScreen } from "./assets-screen"
