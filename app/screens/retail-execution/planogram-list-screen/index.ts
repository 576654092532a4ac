export { PlanogramListScreen } from "./planogram-list-screen"
