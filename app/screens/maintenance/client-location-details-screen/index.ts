export { ClientLocationDetailsScreen } from "./client-location-details-screen"
