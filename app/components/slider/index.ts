export { Slider } from "./slider"
