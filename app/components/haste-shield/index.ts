export { HasteShield } from "./haste-shield"
