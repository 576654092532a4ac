export { WorkOrdersFiltersScreen } from "./work-orders-filters-screen"
