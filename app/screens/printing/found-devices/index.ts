export { FoundDevices } from "./found-devices"
