export { AddClientScreen } from "./add-client-screen"
