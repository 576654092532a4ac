export { MapViewClientScreen } from "./map-view-client-screen"
