export { Calendar } from "./calendar"
export { namesOf } from "./names"
