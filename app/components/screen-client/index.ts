export { useScreenClient } from "./use-screen-client"
