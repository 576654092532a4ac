export { ActivitiesTab, type ActivitiesTabProps } from "./activities-tab"
