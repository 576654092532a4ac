export { ShelfShareScreen } from "./shelf-share-screen"
