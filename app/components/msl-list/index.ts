export { MslList } from "./msl-list"
