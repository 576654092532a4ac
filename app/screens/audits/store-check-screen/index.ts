export { StoreCheckScreen } from "./store-check-screen"
