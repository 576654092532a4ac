export { TEXT_INPUT_HEIGHT, TextInput } from "./text-input"
