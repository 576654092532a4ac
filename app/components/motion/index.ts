export { Motion, type MotionName } from "./motion"
