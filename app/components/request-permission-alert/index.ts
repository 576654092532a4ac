export { RequestPermissionAlert } from "./request-permission-alert"
