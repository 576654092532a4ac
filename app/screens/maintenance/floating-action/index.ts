export { FloatingAction, type FloatingActionEntry } from "./floating-action"
