export { Loading } from "./loading"
