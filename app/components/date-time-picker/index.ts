export { DateTimePicker } from "./date-time-picker"
