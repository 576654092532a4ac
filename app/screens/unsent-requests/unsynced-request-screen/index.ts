export { UnsyncedRequestScreen } from "./unsynced-request-screen"
