export { ActivitiesTab } from "./activities-tab"
