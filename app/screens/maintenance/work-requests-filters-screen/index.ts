export { WorkRequestsFiltersScreen } from "./work-requests-filters-screen"
