export { LocationMonitoring } from "./location-monitoring"
