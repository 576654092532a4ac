export { MultipleSelectClientsCalendar } from "./multiple-select-clients-calendar"
