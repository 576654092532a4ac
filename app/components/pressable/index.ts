export { Pressable } from "./pressable"
