export { ReturnScreen } from "./return-screen"
