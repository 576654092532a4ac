export { WorkRequestsScreen } from "./work-requests-screen"
