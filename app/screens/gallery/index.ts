export { GalleryScreen as default } from "./gallery-screen"
