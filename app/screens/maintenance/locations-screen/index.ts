export { ClientLocationsScreen } from "./client-locations-screen"
