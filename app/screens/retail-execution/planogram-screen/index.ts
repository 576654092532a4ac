export { PlanogramScreen } from "./planogram-screen"
