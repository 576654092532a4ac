export { type Brush, Sketch, type SketchHandle } from "./sketch"
