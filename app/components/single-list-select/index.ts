export { SingleListSelect } from "./single-list-select"
