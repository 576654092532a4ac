export { Calendar } from "./calendar"
