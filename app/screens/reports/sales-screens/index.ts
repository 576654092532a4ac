export { SalesScreens } from "./sales-screens"
