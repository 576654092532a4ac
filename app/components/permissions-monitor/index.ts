export { PermissionsMonitor } from "./permissions-monitor"
