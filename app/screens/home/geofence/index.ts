export { Geofence } from "./geofence"
